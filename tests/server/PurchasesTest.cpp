#include "tests/server/ServerTest.h"

namespace {

// Purchases for real money. Each payment has an id, and counts once.
struct PurchasesTest : PlayerTest {
  static constexpr const char* goldPack = "1ra32_kovrarun_goldpack_tier05";  // GoldPack_005 in common/GoldPacks.tsv
  static constexpr int64_t goldInPack = 500;

  // Buys a pack of gold, and returns how much gold the player has then.
  static int64_t BuyGold(Device& buyer, const std::string& payment) {
    return buyer.Buy(goldPack, payment)["items"]["c_Gold"].AsLong();
  }
};

TEST_F(PurchasesTest, APaymentCountsOnce) {
  EXPECT_EQ(BuyGold(device, "a"), startingGold + goldInPack);
  EXPECT_EQ(BuyGold(device, "a"), startingGold + goldInPack);
  EXPECT_EQ(device.error, ErrorCode::SUCCESS) << "the game can't repeat the call after its answer got lost";
}

TEST_F(PurchasesTest, APaymentCantBeUsedByAnotherPlayer) {
  BuyGold(device, "a");
  Device other(server, "other phone");
  other.Begin();
  BuyGold(other, "a");
  EXPECT_EQ(other.AmountOf("c_Gold"), startingGold);
}

TEST_F(PurchasesTest, ForgedReceiptsAreRefused) {
  device.Call("storePurchase", Value::Map{{"sku", goldPack}, {"transactionId", "a"}, {"receipt", "none"}});
  EXPECT_EQ(device.error, ErrorCode::STORE_UPGRADE_CARD_NOT_KNOWN);
  ExpectUnharmed();
}

TEST_F(PurchasesTest, AdvertsCanBeRemoved) {
  const Value answer = device.Buy("1ra32_kovrarun_removeads_tier3", "a");
  EXPECT_EQ(answer["adServe"]["enabled"].AsLong(), 0);
  EXPECT_EQ(answer["store"]["sections"]["misc"]["items"].Count(), 0u) << "the store still offers to remove the adverts";
}

// The database is damaged after a payment, and its backup is older than the payment. Payments are also recorded in payments.txt,
// from which a restored database takes them.
struct LostPaymentTest : PurchasesTest {
  LostPaymentTest() {
    using engine::Files;
    const std::string folder = Files::DataFolder(), database = folder + "/server.db", backup = database + ".last";
    Restart();  // creates a backup that includes the player
    const auto backupBeforePayment = Files::ReadAllBytes(backup);
    Files::WriteAllText(folder + "/payments.txt", "[\"earlier\",\"Gol");  // an incomplete line, as on a full disk
    BuyGold(device, "a");

    server.Stop();
    Files::WriteAllBytes(backup, backupBeforePayment);
    Files::WriteAllText(database, "damaged");
    Restart();
  }
};

TEST_F(LostPaymentTest, IsRestoredOnce) {
  for (const char* start : {"the start with the backup", "the next start"}) {
    SCOPED_TRACE(start);
    EXPECT_EQ(device.Call("sessionInit")["items"]["c_Gold"].AsLong(), startingGold + goldInPack);
    EXPECT_EQ(BuyGold(device, "a"), startingGold + goldInPack);
    Restart();
  }
}

TEST_F(LostPaymentTest, CantBeUsedByTheNextPlayerOfTheDevice) {
  device.Call("sessionInit");
  device.Call("profileDelete");
  device.Begin();
  EXPECT_EQ(BuyGold(device, "a"), startingGold);
}

}  // namespace
