// The server's operator can change prices in economy.txt. From the next session on, they apply to the store and to the game's data.
#include "engine/storage/Files.h"
#include "game/data/sheets/common/CashPacks.h"
#include "game/profile/UserData.h"
#include "game/profile/UserStoreData.h"
#include "tests/ServerAnswers.h"
#include "tests/data/Worksheet.h"

struct ServerPrices : testing::Test {
  world::CapturedLog logged;
  // The sheet CashPacks with a single row. All columns of the sheet have to be there, but the languages may be empty.
  Worksheet packs{
      {"id", "bool onSale", "bool bestValue", "int cash", "int goldCost", "en", "de", "es", "zh", "zt", "ja", "ko", "fr", "it",
          "pt", "ru"},
      {"CashPack_001", "FALSE", "", "1000", "1", "Stash"},  // 1 gold is so cheap that no sale lowers the price
  };

  void WriteEconomy() const {
    engine::Files::WriteAllText(
        engine::Files::DataFolder() + "/economy.txt", EconomyEntry("Data_Common.CashPacks", ExportWorksheet(packs)));
  }
  static void StartAsNewPlayer() {
    AwaitSuccess([](auto callback) { Storage::User().InitUserAndServer(callback); });
    AwaitSuccess([](auto callback) { Storage::User().LoginGuest(callback, {.age = 30, .didConsentToGDPR = true}); });
  }
  static int PriceInSheet() { return Data_Common::CashPacks().Item(0)->goldCost; }
  static auto& StoreItems() { return Storage::User().StoreData().Cash(); }
};

TEST_F(ServerPrices, ApplyToTheGameAndToTheStore) {
  WriteEconomy();
  StartAsNewPlayer();
  EXPECT_EQ(PriceInSheet(), 1);
  EXPECT_EQ(Data_Common::CashPacks().Length(), 1);
  EXPECT_EQ(StoreItems().at(0)->Cost.Value, 1);
}

TEST_F(ServerPrices, AreIgnoredIfTheFileIsDamaged) {
  const int ownPrice = PriceInSheet();
  const int ownPacks = Data_Common::CashPacks().Length();
  packs[0].pop_back();  // a column is missing
  WriteEconomy();
  StartAsNewPlayer();
  EXPECT_EQ(PriceInSheet(), ownPrice);
  EXPECT_EQ(int(StoreItems().size()), ownPacks);
  EXPECT_TRUE(logged.Has("economy.txt is damaged"));
}
