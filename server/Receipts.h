#pragma once

#include <string>
#include <vector>

#include "protocol/StoreRecords.h"
#include "server/Database.h"

namespace server {

// Every receipt that was ever shown, with the player who showed it first.
class Receipts {
public:
    explicit Receipts(Database& database);

    // A receipt counts only for the player who showed it first. He gets the same answer each time he shows it.
    vexa::CheckedReceiptDTO Check(const std::string& player, const std::string& text);
    // The latest receipts that this player was the first to show.
    std::vector<vexa::ReceiptDTO> Of(const std::string& player);

private:
    Database& _database;
};

}  // namespace server
