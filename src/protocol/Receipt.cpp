/*
 * Writes a receipt as words of text and reads it back, recomputing the hash over the same fields
 * to compare it with the one in the text.
 */
#include "protocol/Receipt.h"

#include <sstream>

#include "engine/base/text/Codec.h"

namespace vexa {

// Shows that nobody has made up or changed the receipt.
static std::string Seal(const std::string& content) {
    return engine::HexText(engine::Sha256("skidmoor-store:" + content));
}

// Read splits at whitespace, so Transaction and Product must be non-empty and contain none.
static std::string Content(const Receipt& receipt) {
    return receipt.Transaction + " " + receipt.Product + " " + std::to_string(receipt.Date);
}

std::string Receipt::Text() const { return Content(*this) + " " + Seal(Content(*this)); }

std::optional<Receipt> Receipt::Read(const std::string& text) {
    std::istringstream words(text);
    Receipt receipt;
    std::string seal;
    if (!(words >> receipt.Transaction >> receipt.Product >> receipt.Date >> seal)) return {};
    // Hashes the parsed fields, not the raw text, so extra spaces between words don't matter.
    if (!engine::SameSecret(seal, Seal(Content(receipt)))) return {};
    return receipt;
}

}  // namespace vexa
