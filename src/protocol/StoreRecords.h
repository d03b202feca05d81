#pragma once

#include <string>

#include "engine/base/text/Describe.h"

namespace vexa {

struct ReceiptDTO {
    std::string Receipt;

    static void Describe(auto& type) { type.Field("Receipt", "R", &ReceiptDTO::Receipt); }
};

// What the server found out about a receipt.
struct CheckedReceiptDTO {
    std::string Transaction;
    std::string Product;
    bool IsPaid = false;  // by this player, for this product

    static void Describe(auto& type) {
        type.Field("Transaction", "T", &CheckedReceiptDTO::Transaction);
        type.Field("Product", "P", &CheckedReceiptDTO::Product);
        type.Field("IsPaid", "OK", &CheckedReceiptDTO::IsPaid);
    }
};

}  // namespace vexa
