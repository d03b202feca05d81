#include "server/Receipts.h"

#include "protocol/Receipt.h"

namespace server {

static constexpr int MostKept = 1000, MostListed = 500;  // of one player; nobody buys so much

Receipts::Receipts(Database& database) : _database(database) {
    _database.Run(
        "CREATE TABLE IF NOT EXISTS receipts (transaction_id TEXT PRIMARY KEY, player TEXT NOT NULL, product TEXT NOT "
        "NULL, date INTEGER)");
    _database.Run("CREATE INDEX IF NOT EXISTS receipts_by_player ON receipts (player)");
}

vexa::CheckedReceiptDTO Receipts::Check(const std::string& player, const std::string& text) {
    constexpr std::size_t longest = 200;  // bytes
    const auto receipt = text.size() <= longest ? vexa::Receipt::Read(text) : std::nullopt;
    if (!receipt) return {};
    return _database.Transaction([&] {
        const auto kept = _database.Run("SELECT count(*) FROM receipts WHERE player = ?", {player});
        // If the receipt is known, it stays with the player who showed it first.
        if (NumberIn<int>(kept[0][0]) < MostKept)
            _database.Run("INSERT OR IGNORE INTO receipts (transaction_id, player, product, date) VALUES (?, ?, ?, ?)",
                          {receipt->Transaction, player, receipt->Product, receipt->Date});
        const auto known =
            _database.Run("SELECT player, product FROM receipts WHERE transaction_id = ?", {receipt->Transaction});
        if (known.empty()) return vexa::CheckedReceiptDTO();
        const bool isPaid = known[0][0] == player && known[0][1] == receipt->Product;
        return vexa::CheckedReceiptDTO{receipt->Transaction, receipt->Product, isPaid};
    });
}

std::vector<vexa::ReceiptDTO> Receipts::Of(const std::string& player) {
    std::vector<vexa::ReceiptDTO> receipts;
    for (const auto& row : _database.Run("SELECT transaction_id, product, date FROM receipts WHERE player = ? ORDER BY "
                                         "date DESC LIMIT ?",
                                         {player, MostListed}))
        receipts.push_back({vexa::Receipt{row[0], row[1], NumberIn<std::int64_t>(row[2])}.Text()});
    return receipts;
}

}  // namespace server
