#include "server/Receipts.h"

#include <gtest/gtest.h>

#include "engine/base/Files.h"
#include "protocol/Receipt.h"

namespace server {
namespace {

TEST(Receipts, AreKeptForThePlayerThatPaid) {
    const std::string text = vexa::Receipt{.Transaction = "a1", .Product = "gems_small", .Date = 1700000000}.Text();
    {
        Database database(engine::Files::Data() / "players.sqlite");
        Receipts receipts(database);
        EXPECT_TRUE(receipts.Check("anna", text).IsPaid);
        EXPECT_EQ(receipts.Check("anna", text).Product, "gems_small");
        EXPECT_FALSE(receipts.Check("anna", text + "0").IsPaid) << "forged";
        EXPECT_FALSE(receipts.Check("anna", std::string(1 << 20, 'x')).IsPaid) << "too long";
    }
    // After a new start of the server.
    Database database(engine::Files::Data() / "players.sqlite");
    Receipts receipts(database);
    EXPECT_TRUE(receipts.Check("anna", text).IsPaid);
    ASSERT_EQ(receipts.Of("anna").size(), 1u);
    EXPECT_EQ(receipts.Of("anna")[0].Receipt, text);
    EXPECT_TRUE(receipts.Of("ben").empty());
    EXPECT_FALSE(receipts.Check("ben", text).IsPaid) << "somebody else's payment";
}

}  // namespace
}  // namespace server
