#pragma once

#include <span>

#include "protocol/SocialRecords.h"
#include "server/calls/Call.h"

namespace server {

// The calls that the server answers, in one table for each area. A table stands at the end of its area's file, below
// the functions that it names.
std::span<const Endpoint> PlayerCalls();
std::span<const Endpoint> EventCalls();
std::span<const Endpoint> StoreCalls();
std::span<const Endpoint> TeamCalls();
std::span<const Endpoint> AccountCalls();
std::span<const Endpoint> OtherCalls();

// A record, or a list of records, as an answer.
template <class T>
Json Wire(const T& record) {
    return engine::ToJson(record, engine::JsonStyle::Wire);
}
// The answer to calls that ask for no data.
inline Json DoneOrDeclined(bool isDone) {
    return Wire(vexa::ServerMessageDTO{isDone ? vexa::ServerMessageDTO::Done : vexa::ServerMessageDTO::Declined});
}

// These answer calls for which the server does nothing so far.
inline Json Acknowledge(const Call&) { return DoneOrDeclined(true); }
inline Json EmptyList(const Call&) { return Json::Array(); }
inline Json EmptyRecord(const Call&) { return Json::Object(); }

}  // namespace server
