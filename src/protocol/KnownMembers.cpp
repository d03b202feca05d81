#include "protocol/KnownMembers.h"

namespace vexa {

using namespace engine;

static Json KnownItems(const ValueInfo& type, const Json& sent) {
    Json list = Json::Array();
    for (const Json& item : sent.Items()) list.Add(KnownMembers(*type.Element, item));
    return list;
}

static Json KnownFields(const ValueInfo& type, const Json& sent) {
    Json record = Json::Object();
    for (const FieldInfo& field : type.Record().Fields)
        if (const Json& member = sent[field.Key]; !member.IsNull())
            record.Fields().emplace_back(field.Key, KnownMembers(*field.Value, member));
    return record;
}

Json KnownMembers(const ValueInfo& type, const Json& sent) {
    switch (type.Kind) {
        case ValueKind::Record:
            return KnownFields(type, sent);
        case ValueKind::List:
            return KnownItems(type, sent);
        case ValueKind::Optional:
            return sent.IsNull() ? Json() : KnownMembers(*type.Element, sent);
        case ValueKind::Map: {
            Json map = Json::Object();
            for (const auto& [name, value] : sent.Fields())
                map.Fields().emplace_back(name, KnownMembers(*type.Element, value));
            return map;
        }
        case ValueKind::Json:
            return sent;
        default:  // a single value: no list or object fits
            return sent.IsArray() || sent.IsObject() ? Json() : sent;
    }
}

}  // namespace vexa
