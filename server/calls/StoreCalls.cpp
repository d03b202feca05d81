#include "protocol/Endpoints.h"
#include "protocol/StoreRecords.h"
#include "server/calls/Calls.h"

namespace server {

using vexa::Endpoints;

static Json CheckReceipt(const Call& call) {
    const auto sent = call.As<vexa::ReceiptDTO>(ServerErrorType::MISC);
    return engine::ToJson(call.Kept.Receipts.Check(call.Player, sent.Receipt), engine::JsonStyle::Wire);
}

static Json Receipts(const Call& call) {
    return engine::ToJson(call.Kept.Receipts.Of(call.Player), engine::JsonStyle::Wire);
}

std::span<const Endpoint> StoreCalls() {
    static constexpr Endpoint calls[] = {
        {Endpoints::STORE_CHECK_RECEIPT, &CheckReceipt},
        {Endpoints::STORE_RECEIPTS, &Receipts},
    };
    return calls;
}

}  // namespace server
