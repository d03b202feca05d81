#pragma once

#include <span>

#include "protocol/SocialRecords.h"
#include "server/calls/Call.h"

namespace server {

// The tables of all areas; each stands at the end of its file, below the functions that it names.
std::span<const Endpoint> PlayerCalls();
std::span<const Endpoint> EventCalls();
std::span<const Endpoint> StoreCalls();
std::span<const Endpoint> TeamCalls();
std::span<const Endpoint> AccountCalls();
std::span<const Endpoint> OtherCalls();

// The answer to calls that the server only acknowledges so far.
inline Json Acknowledge(const Call&) { return Json::Object({{"M", vexa::ServerMessageDTO::Done}}); }
inline Json IsDone(bool done) {
    return Json::Object({{"M", done ? vexa::ServerMessageDTO::Done : vexa::ServerMessageDTO::Declined}});
}
inline Json EmptyList(const Call&) { return Json::Array(); }
inline Json Nothing(const Call&) { return Json::Object(); }

}  // namespace server
