#include "protocol/Endpoints.h"
#include "protocol/StoreRecords.h"
#include "server/calls/Calls.h"

namespace server {

using vexa::Endpoints;

// Tells whether the player is to get what the receipt is for.
static Json CheckReceipt(const Call& call) {
    const auto sent = call.As<vexa::ReceiptDTO>(ServerErrorType::MISC);
    return Wire(call.Kept.Receipts.Check(call.Player, sent.Receipt));
}

// All receipts that the player has shown, from any of his devices.
static Json Receipts(const Call& call) { return Wire(call.Kept.Receipts.Of(call.Player)); }

std::span<const Endpoint> StoreCalls() {
    static constexpr Endpoint calls[] = {
        {Endpoints::STORE_CHECK_RECEIPT, &CheckReceipt},
        {Endpoints::STORE_RECEIPTS, &Receipts},
    };
    return calls;
}

}  // namespace server
