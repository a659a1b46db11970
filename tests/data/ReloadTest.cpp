#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <filesystem>
#include "engine/core/Assets.h"
#include "engine/core/Log.h"
#include "engine/storage/Files.h"
#include "engine/storage/Settings.h"
#include "game/data/DataJSON.h"
#include "game/data/Document.h"
#include "game/data/EconomyText.h"
#include "game/data/sheets/cars/Manufacturers.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/cars/paint.h"
#include "game/data/sheets/cars/tyre.h"
#include "game/data/sheets/common/CashPacks.h"
#include "game/data/sheets/common/SlotCases.h"
#include "server/Tables.h"
#include "tests/HttpServer.h"
#include "tests/World.h"
#include "tests/data/Worksheet.h"

namespace {

constexpr const char* worksheetId = "od6";  // the id that the spreadsheet service gives to the first worksheet of a document

const Worksheet tyres{{"id", "enum partType"}, {"a", "Tyre"}, {"b", "Tyre"}};

}  // namespace

// Accessors are named after the compiled ids, but return the row that is now at the same position: tyre00() returns the first row,
// whatever its id.
TEST(Reload, OverwritesTheExistingRows) {
  Row<DPart> first = Data_Cars::tyre().tyre00(), third = Data_Cars::tyre().tyre02(), dropped = Data_Cars::tyre().tyre09();
  world::CapturedLog log;
  int loaded = 0;
  Data_Cars::tyre().Reload(ExportWorksheet(tyres), engine::Then([&] { ++loaded; }));
  EXPECT_EQ(loaded, 1);
  EXPECT_EQ(Data_Cars::tyre().Length(), 2);
  EXPECT_EQ(first->id, "a");
  EXPECT_EQ(Data_Cars::tyre().tyre00(), first);
  EXPECT_EQ(Data_Cars::tyre().tyre09(), dropped);  // still exists for the cars that use it
  EXPECT_EQ(dropped->id, "tyre09");
  EXPECT_THAT(log.lines,
      testing::ElementsAre("warning: Tabulor: Row mismatch, loaded data contains 2 rows wheras the compiled code expects 10 rows"));

  Data_Cars::tyre().Reload(ExportWorksheet({tyres[0], tyres[1], tyres[2], {"c", "Tyre"}}));
  EXPECT_EQ(Data_Cars::tyre().Item("c"), third) << "a dropped row isn't used again";
  EXPECT_EQ(Data_Cars::tyre().tyre02(), third);
}

TEST(Reload, ReadsCellsAsPeopleEnterThem) {
  auto& paint = Data_Cars::paint();
  const Row<DCar> excludedCar = paint.Item(0)->filterBlack[0];
  // Cells are assigned to the fields of a paint by their order. The labels don't matter, except that columns with // are skipped.
  const struct {
    const char* label;
    const char* cell;
  } columns[] = {{"id", "red"}, {"// note", "skipped"}, {"part type", "Paint"}, {"level", " +1,007 "},
      {"subcategory", "SubCat_Any"}, {"fits", "suv"}, {"doesn't fit", "suv"}, {"rarity", ""}, {"index", "no number"},
      {"power", "1,250.5"}, {"en", "say \\\"hi\\\"\\nyou"}, {"de", /*a line feed, too*/ "d\\r"}, {"es", ""}, {"zh", ""}, {"zt", ""},
      {"ja", ""}, {"ko", ""}, {"fr", ""}, {"it", ""}, {"pt", ""}, {"ru", ""}};
  std::vector<std::string> labels, cells;
  for (auto& [label, cell] : columns) {
    labels.push_back(label);
    cells.push_back(cell);
  }
  world::CapturedLog log;
  paint.Reload(ExportWorksheet({{"", "skipped, since column A is empty"}, labels, {"// skipped", "x", "Paint"}, cells,
      {"", "skipped, since it has no id", "Paint"}}));
  ASSERT_EQ(paint.Length(), 1);
  auto row = paint.Item(0);
  EXPECT_EQ(row->id, "red");
  EXPECT_EQ(row->levelUnlocked, 1007) << "spreadsheets separate thousands";
  EXPECT_EQ(row->rarity, eRarity::NULL_);
  EXPECT_EQ(row->index, 0);
  EXPECT_EQ(row->decalPower, 1250.5f);
  EXPECT_EQ(row->en, "say \"hi\"\nyou");
  EXPECT_EQ(row->de, "d\n");
  EXPECT_EQ(row->ru, "");
  EXPECT_EQ(row->filterBlack[0], excludedCar) << "a reload keeps references to other rows, so the cell \"suv\" is ignored";
}

TEST(Reload, InvalidTextsChangeNothing) {
  Worksheet badEnumerator = tyres;
  badEnumerator[2][1] = "tyre";
  const std::string deep(200000, '[');
  const struct {
    const char* fault;
    std::string text;
    std::string reported;
  } cases[] = {
      {"no text", "", "Data_Cars.tyre"},
      {"no cells", "{\"feed\":{}}", "Data_Cars.tyre"},
      {"no cell in column A", ExportWorksheet({{"", "only"}}), "no header row"},
      {"a missing column", ExportWorksheet({{"id"}, {"a"}}), "1 columns instead of 2"},
      {"an unknown enumerator", ExportWorksheet(badEnumerator), "Data_Cars.tyre, row \"b\", column \"enum partType\": \"tyre\""},
      {"a cell beyond the last column, CZ", ExportCells({{"DA1", "x"}}), "\"DA1\" isn't a valid cell name"},
      {"a cell above the first row", ExportCells({{"A0", "x"}}), "\"A0\" isn't a valid cell name"},
      {"endless nesting", "{" + deep + "}", "Data_Cars.tyre"},
  };
  for (auto& c : cases) {
    try {
      Data_Cars::tyre().Reload(c.text);
      FAIL() << c.fault;
    } catch (const std::invalid_argument& e) {
      EXPECT_THAT(e.what(), testing::HasSubstr(c.reported)) << c.fault;
    }
    EXPECT_EQ(Data_Cars::tyre().Length(), 10);
    EXPECT_EQ(Data_Cars::tyre().Item(0)->id, "tyre00");
  }
}

TEST(Reload, EmptyRowsNeedNoMemory) {
  Data_Cars::tyre().Reload(ExportCells({{"A1", "id"}, {"B1", "enum partType"}, {"A999999999", "far"}, {"B999999999", "Tyre"}}));
  EXPECT_EQ(Data_Cars::tyre().Item(0)->id, "far");
}

// ---- from the spreadsheet service

// A service with a worksheet of tyres. The settings contain its address, but not yet the keys of the document and the worksheet.
struct ReloadFromService : testing::Test {
  HttpServer service;
  world::CapturedLog log;
  bool isLoaded = false;

  ReloadFromService() {
    service.Get("/feeds/cells/cars-key/" + std::string(worksheetId) + "/public/basic",
        [](const httplib::Request& request, httplib::Response& answer) {
          answer.set_content(request.get_param_value("alt") == "json-in-script" ? ExportWorksheet(tyres) : "", "text/javascript");
        });
    service.Start();
    engine::Settings::SetText("sheets", service.Address());
  }
  void ReloadTyres() {
    Data_Cars::tyre().Reload({Data_Cars::tyre().Item(0).Get(), [this] { isLoaded = true; }});
  }
};

TEST_F(ReloadFromService, ReportsAMissingSetting) {
  ReloadTyres();
  EXPECT_THAT(
      log.lines, testing::ElementsAre("error: Data_Cars.tyre can't be reloaded: the setting \"sheets.Data_Cars\" is missing"));
}

TEST_F(ReloadFromService, AFailedDownloadChangesNothing) {
  engine::Settings::SetText("sheets.Data_Cars", "cars-key");
  engine::Settings::SetText("sheets.Data_Cars.tyre", "moved");
  ReloadTyres();
  EXPECT_TRUE(world::Await([&] { return !log.lines.empty(); }));
  EXPECT_THAT(log.lines, testing::ElementsAre("error: Data_Cars.tyre can't be reloaded: the service returned status 404"));
  EXPECT_FALSE(isLoaded);
  EXPECT_EQ(Data_Cars::tyre().Length(), 10);
}

TEST_F(ReloadFromService, FetchesTheWorksheetInTheSettings) {
  engine::Settings::SetText("sheets.Data_Cars", "cars-key");
  engine::Settings::SetText("sheets.Data_Cars.tyre", worksheetId);
  ReloadTyres();
  EXPECT_TRUE(world::Await([&] { return isLoaded; }));
  EXPECT_EQ(Data_Cars::tyre().Length(), 2);
  EXPECT_TRUE(Data_Cars::tyre().Item("b"));
  world::Frames(1);
  EXPECT_FALSE(engine::SceneObject::Find("SheetReload")) << "the object that has loaded the sheet should be destroyed";
}

TEST(Reload, ADocumentReportsOnceAllItsSheetsAreLoaded) {
  HttpServer service;
  service.Get("/feeds/cells/audio/.*", [](const httplib::Request&, httplib::Response& answer) {
    const std::vector<std::string> labels(40, "label");  // more columns than any sheet of the document has
    answer.set_content(ExportWorksheet({labels, {"only"}}), "text/javascript");
  });
  service.Start();
  engine::Settings::SetText("sheets", service.Address());
  engine::Settings::SetText("sheets.Data_Audio", "audio");
  Document& audio = Document::Find("Data_Audio");
  for (auto& sheet : audio.AllSheets()) engine::Settings::SetText("sheets." + std::string(sheet->name), worksheetId);
  world::CapturedLog log;
  int reported = 0;
  audio.Reload({&audio, [&] {
                  ++reported;
                  for (auto& sheet : audio.AllSheets()) EXPECT_TRUE(sheet->ContainsKey("only")) << sheet->name;
                }});
  EXPECT_TRUE(world::Await([&] { return reported > 0; }, 5)) << (log.lines.empty() ? "" : log.lines.back());
  world::Frames(5);
  EXPECT_EQ(reported, 1);
}

// ---- the economy text, with which a server replaces rows of some sheets: see EconomyText.h

static std::filesystem::path SheetsFolder() {  // assets/ and src/ are in the same folder
  const std::filesystem::path assetsFolder = std::filesystem::path(engine::AssetPath("fonts.txt")).parent_path();
  return assetsFolder.parent_path() / "src/game/data/sheets";
}

// Returns the economy text that the program `sheets` writes from the current data sheets. names: "common/SlotCases common/Levels"
static std::string WriteEconomyText(const std::string& names) {
  const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "sheets";
  const std::filesystem::path file = std::filesystem::path(testing::TempDir()) / "economy.txt";
  const std::string arguments = "' '" + SheetsFolder().string() + "' --economy '" + file.string() + "' " + names;
  EXPECT_EQ(std::system(("'" + program.string() + arguments).c_str()), 0);
  const std::string text = engine::Files::ReadAllText(file);
  std::filesystem::remove(file);
  return text;
}

TEST(EconomyText, OfTheCurrentSheetsChangesNothingInTheGame) {
  const auto values = [] {
    std::string all;
    for (auto slot : Data_Common::SlotCases()) all += slot->id + " " + std::to_string(slot->timeToOpen) + " ";
    for (auto pack : Data_Common::CashPacks()) all += std::to_string(pack->goldCost) + " " + pack->de + " ";
    for (auto paint : Data_Cars::paint()) all += paint->id + " " + std::to_string(paint->levelUnlocked) + " ";
    return all;
  };
  const std::string before = values();
  world::CapturedLog log;
  DataJSON::Load(WriteEconomyText("common/SlotCases common/CashPacks common/Levels cars/paint"));
  EXPECT_EQ(values(), before);
  EXPECT_TRUE(log.Has("Can't Load Data_Common.Settings"));  // the text omits it
  const std::string levels = "Data_Common." + std::string(levelsInEconomyKey);
  for (const std::string& loaded :
      {std::string("Data_Common.SlotCases"), std::string("Data_Common.CashPacks"), levels, std::string("Data_Cars.paint")})
    EXPECT_FALSE(log.Has(loaded)) << loaded;
}

TEST(EconomyText, OfTheCurrentSheetsChangesNothingOnTheServer) {
  server::Table::ApplyEconomy(WriteEconomyText("common/CashPacks"));
  EXPECT_EQ(server::Table::Of("common/CashPacks").First().Number("goldCost"), Data_Common::CashPacks().Item(0)->goldCost);
  server::Table::ApplyEconomy("");
}

// Returns a sheet's entry in an economy text.
static std::string EconomyEntry(const std::string& key, const std::string& worksheet) {
  return key + std::string(economyAssign) + worksheet + std::string(economySeparator);
}

TEST(EconomyText, ReloadsTheSheetsThatItHas) {
  // These parts of the text are ignored. One of the unknown keys begins with a line feed, the other is that of a sheet that servers
  // can't change.
  const std::string thirdPart = std::string(economyAssign) + "a third part";
  const std::string noEntry = "no entry" + std::string(economySeparator);
  const std::string unknownKeys = EconomyEntry("\nData_Cars.paint", "{}") + EconomyEntry("Data_Cars.SubCategory", "{}");
  world::CapturedLog log;
  DataJSON::Load(EconomyEntry("Data_Cars.tyre", ExportWorksheet(tyres) + thirdPart) + noEntry + unknownKeys);
  EXPECT_EQ(Data_Cars::tyre().Length(), 2);
  // The log reports every other sheet that a server may change. Settings is the first of them, MessagePopup the last.
  EXPECT_EQ(log.lines.front(), "error: Can't Load Data_Common.Settings");
  EXPECT_EQ(log.lines.back(), "error: Can't Load Data_UI.MessagePopup");
}

TEST(EconomyText, WithTheSameKeyTwiceChangesNothing) {
  const std::string text = EconomyEntry("Data_Cars.tyre", ExportWorksheet(tyres)) + EconomyEntry("Data_Cars.tyre", "x");
  EXPECT_THROW(DataJSON::Load(text), std::invalid_argument);
  EXPECT_EQ(Data_Cars::tyre().Length(), 10);
}
