#pragma once

#include <string>
#include <typeinfo>

namespace vexa {

// Base of the models behind recycling lists, which pick a row's view by the model's type.
struct ItemDataBaseModel {
    std::string Id;
    bool expanded = false;
    float nonExpandedSize = 80;  // height of a row that isn't expanded

    virtual ~ItemDataBaseModel() = default;
    // The derived model's type. Despite the name, nothing is cached.
    const std::type_info& CachedType() const { return typeid(*this); }
};

}  // namespace vexa
