// With an economy text, a server replaces rows of some data sheets: see EconomyText.h.
#include <gtest/gtest.h>
#include <filesystem>
#include "engine/core/Assets.h"
#include "engine/storage/Files.h"
#include "game/data/DataJSON.h"
#include "game/data/sheets/cars/paint.h"
#include "game/data/sheets/cars/tyre.h"
#include "game/data/sheets/common/CashPacks.h"
#include "game/data/sheets/common/SlotCases.h"
#include "server/Tables.h"
#include "tests/World.h"
#include "tests/data/Worksheet.h"

// ---- the text that the program `sheets` writes from the current data sheets

static std::filesystem::path SheetsFolder() {
  const std::filesystem::path assetsFolder = std::filesystem::path(engine::AssetPath("fonts.txt")).parent_path();
  return assetsFolder.parent_path() / "src/game/data/sheets";
}

// sheets: "common/SlotCases common/Levels"
static std::string WriteEconomyText(const std::string& sheets) {
  const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "sheets";
  const std::filesystem::path file = std::filesystem::path(testing::TempDir()) / "economy.txt";
  const auto quote = [](const std::filesystem::path& path) { return "'" + path.string() + "'"; };
  const std::string command = quote(program) + " " + quote(SheetsFolder()) + " --economy " + quote(file) + " " + sheets;
  EXPECT_EQ(std::system(command.c_str()), 0);
  const std::string text = engine::Files::ReadAllText(file);
  std::filesystem::remove(file);
  return text;
}

// Returns some cells of the sheets common/SlotCases, common/CashPacks and cars/paint.
static std::string CurrentCells() {
  std::string cells;
  for (auto slotCase : Data_Common::SlotCases()) cells += slotCase->id + " " + std::to_string(slotCase->timeToOpen) + "\n";
  for (auto pack : Data_Common::CashPacks()) cells += std::to_string(pack->goldCost) + " " + pack->de + "\n";
  for (auto paint : Data_Cars::paint()) cells += paint->id + " " + std::to_string(paint->levelUnlocked) + "\n";
  return cells;
}

TEST(EconomyText, OfTheCurrentSheetsChangesNothingInTheGame) {
  const std::string before = CurrentCells();
  world::CapturedLog log;
  DataJSON::Load(WriteEconomyText("common/SlotCases common/CashPacks common/Levels cars/paint"));
  EXPECT_EQ(CurrentCells(), before);

  // Only sheets that the text omits are reported.
  EXPECT_TRUE(log.Has("Can't Load Data_Common.Settings"));
  for (const char* loaded : {"Data_Common.SlotCases", "Data_Common.CashPacks", "Data_Common.RespectLevels", "Data_Cars.paint"})
    EXPECT_FALSE(log.Has(loaded)) << loaded;
}

TEST(EconomyText, OfTheCurrentSheetsChangesNothingOnTheServer) {
  const std::string looks = server::Table::Of("cars/car").Find("civic")["defaultParts"];
  // LadderEvents has the same English text in all rows, so its rows leave out the column.
  server::Table::ApplyEconomy(WriteEconomyText("cars/car common/CashPacks events/LadderEvents"));
  EXPECT_EQ(server::Table::Of("cars/car").Find("civic")["defaultParts"], looks) << "the server can't separate the looks";
  EXPECT_EQ(server::Table::Of("common/CashPacks").First().Number("goldCost"), Data_Common::CashPacks().Item(0)->goldCost);
  EXPECT_EQ(server::Table::Of("events/LadderEvents").First().List("races").size(), 4);
  server::Table::ApplyEconomy("");
}

// ---- other texts

TEST(EconomyText, ReloadsTheSheetsThatItHas) {
  world::CapturedLog log;
  DataJSON::Load(EconomyEntry("Data_Cars.tyre", ExportWorksheet(twoTyres)));
  EXPECT_EQ(Data_Cars::tyre().Length(), 2);
  // The log reports every other sheet that a server may change. Settings is the first of them, MessagePopup the last.
  EXPECT_EQ(log.lines.front(), "error: Can't Load Data_Common.Settings");
  EXPECT_EQ(log.lines.back(), "error: Can't Load Data_UI.MessagePopup");
}

TEST(EconomyText, IgnoresPartsThatItDoesNotKnow) {
  const std::string thirdPart = std::string(economyAssign) + "a third part";
  const std::string noEntry = "no entry" + std::string(economySeparator);
  const std::string keyWithLineFeed = EconomyEntry("\nData_Cars.paint", "{}");
  const std::string sheetThatServersCannotChange = EconomyEntry("Data_Cars.SubCategory", "{}");
  DataJSON::Load(EconomyEntry("Data_Cars.tyre", ExportWorksheet(twoTyres) + thirdPart) + noEntry + keyWithLineFeed +
      sheetThatServersCannotChange);
  EXPECT_EQ(Data_Cars::tyre().Length(), 2);
}

TEST(EconomyText, WithTheSameKeyTwiceChangesNothing) {
  const std::string text = EconomyEntry("Data_Cars.tyre", ExportWorksheet(twoTyres)) + EconomyEntry("Data_Cars.tyre", "x");
  EXPECT_THROW(DataJSON::Load(text), std::invalid_argument);
  EXPECT_EQ(Data_Cars::tyre().Length(), 10);
}
