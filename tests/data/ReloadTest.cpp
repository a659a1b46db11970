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

constexpr const char* worksheetId = "od6";  // the service's id of a first worksheet

const Worksheet tyres{{"id", "enum partType"}, {"a", "Tyre"}, {"b", "Tyre"}};

struct Log {  // collects the log messages during its lifetime, without their level
  std::vector<std::string> lines;
  engine::LogListener listener{[this](engine::LogLevel, const std::string& line) { lines.push_back(line); }};
};

}  // namespace

TEST(Reload, OverwritesTheExistingRows) {
  Row<DPart> first = Data_Cars::tyre().tyre00(), dropped = Data_Cars::tyre().tyre09();
  Log log;
  int loaded = 0;
  Data_Cars::tyre().Reload(Feed(tyres), {first.Get(), [&] { ++loaded; }});
  EXPECT_EQ(loaded, 1);
  EXPECT_EQ(Data_Cars::tyre().Length(), 2);
  EXPECT_EQ(first->id, "a");
  EXPECT_EQ(Data_Cars::tyre().tyre00(), first);    // the accessor returns the row at this position, whatever its id
  EXPECT_EQ(Data_Cars::tyre().tyre09(), dropped);  // still exists for the cars that use it
  EXPECT_EQ(dropped->id, "tyre09");
  EXPECT_THAT(log.lines,
      testing::ElementsAre("Tabulor: Row mismatch, loaded data contains 2 rows wheras the compiled code expects 10 rows"));

  Data_Cars::tyre().Reload(Feed({tyres[0], tyres[1], tyres[2], {"c", "Tyre"}}));
  EXPECT_EQ(Data_Cars::tyre().Item("c"), Data_Cars::tyre().tyre02());
}

TEST(Reload, ReadsCellsAsPeopleEnterThem) {
  auto& paint = Data_Cars::paint();
  Row<DCar> flipcar = paint.Item(0)->filterBlack[0];
  // The fields of a paint, in their order. The words don't matter, except that columns with // are skipped.
  const std::vector<std::string> header{"id", "//note", "part type", "level", "subcategory", "fits", "doesn't fit", "rarity",
      "index", "power", "en", "de", "es", "zh", "zt", "ja", "ko", "fr", "it", "pt", "ru"};
  const Worksheet text{{"", "skipped, since column A is empty"}, header, {"// skipped", "x", "Paint"},
      {"red", "x", "Paint", " +7 ", "SubCat_Any", "suv", "suv", "", "no number", "1,250.5", "say \\\"hi\\\"\\nyou", "d\\r"},
      {"", "skipped, since it has no id", "Paint"}};
  Log log;
  paint.Reload(Feed(text));
  ASSERT_EQ(paint.Length(), 1);
  auto row = paint.Item(0);
  EXPECT_EQ(row->id, "red");
  EXPECT_EQ(row->levelUnlocked, 7);
  EXPECT_EQ(row->rarity, eRarity::NULL_);
  EXPECT_EQ(row->index, 0);
  EXPECT_EQ(row->decalPower, 1250.5f);
  EXPECT_EQ(row->en, "say \"hi\"\nyou");
  EXPECT_EQ(row->de, "d\n");
  EXPECT_EQ(row->ru, "");
  EXPECT_EQ(row->filterBlack[0], flipcar);  // references don't change
}

TEST(Reload, InvalidTextsChangeNothing) {
  Worksheet badEnumerator = tyres;
  badEnumerator[2][1] = "tyre";
  const std::string deep(200000, '[');
  struct {
    std::string text, reported;
  } cases[] = {{"", "Data_Cars.tyre"}, {"{\"feed\":{}}", "Data_Cars.tyre"}, {Feed({{"", "only"}}), "no header row"},
      {Feed({{"id"}, {"a"}}), "1 columns instead of 2"},
      {Feed(badEnumerator), "Data_Cars.tyre, row \"b\", column \"enum partType\": \"tyre\""},
      {CellFeed({{"DA1", "beyond the last column, CZ"}}), "\"DA1\" isn't a valid cell name"},
      {CellFeed({{"A0", "above the first row"}}), "\"A0\" isn't a valid cell name"}, {"{" + deep + "}", "Data_Cars.tyre"}};
  for (auto& c : cases) {
    try {
      Data_Cars::tyre().Reload(c.text);
      FAIL() << c.reported;
    } catch (const std::invalid_argument& e) {
      EXPECT_THAT(e.what(), testing::HasSubstr(c.reported));
    }
    EXPECT_EQ(Data_Cars::tyre().Length(), 10);
    EXPECT_EQ(Data_Cars::tyre().Item(0)->id, "tyre00");
  }
}

TEST(Reload, EmptyRowsNeedNoMemory) {
  Data_Cars::tyre().Reload(CellFeed({{"A1", "id"}, {"B1", "enum partType"}, {"A999999999", "far"}, {"B999999999", "Tyre"}}));
  EXPECT_EQ(Data_Cars::tyre().Item(0)->id, "far");
}

TEST(Reload, FetchesTheWorksheetFromTheServiceInTheSettings) {
  HttpServer service;
  service.Get("/feeds/cells/cars-key/" + std::string(worksheetId) + "/public/basic",
      [](const httplib::Request& request, httplib::Response& answer) {
        answer.set_content(request.get_param_value("alt") == "json-in-script" ? Feed(tyres) : "", "text/javascript");
      });
  service.Start();
  engine::Settings::SetText("sheets", service.Address());

  Log log;
  bool isLoaded = false;
  auto reload = [&] { Data_Cars::tyre().Reload({Data_Cars::tyre().Item(0).Get(), [&] { isLoaded = true; }}); };
  reload();
  EXPECT_THAT(log.lines, testing::ElementsAre("Data_Cars.tyre can't be reloaded: the setting \"sheets.Data_Cars\" is missing"));
  engine::Settings::SetText("sheets.Data_Cars", "cars-key");
  engine::Settings::SetText("sheets.Data_Cars.tyre", "moved");
  reload();
  EXPECT_TRUE(world::Await([&] { return log.lines.size() == 2; }));
  EXPECT_EQ(log.lines.back(), "Data_Cars.tyre can't be reloaded: the service returned status 404");
  EXPECT_FALSE(isLoaded);
  EXPECT_EQ(Data_Cars::tyre().Length(), 10);

  engine::Settings::SetText("sheets.Data_Cars.tyre", worksheetId);
  reload();
  EXPECT_TRUE(world::Await([&] { return isLoaded; }));
  EXPECT_EQ(Data_Cars::tyre().Length(), 2);
  EXPECT_TRUE(Data_Cars::tyre().Item("b"));
  world::Frames(1);
  EXPECT_FALSE(engine::SceneObject::Find("SheetReload"));
}

TEST(Reload, ADocumentReportsOnceAllItsSheetsAreLoaded) {
  HttpServer service;
  service.Get("/feeds/cells/audio/.*", [](const httplib::Request&, httplib::Response& answer) {
    const std::vector<std::string> labels(40, "label");  // more columns than any sheet of the document has
    answer.set_content(Feed({labels, {"only"}}), "text/javascript");
  });
  service.Start();
  engine::Settings::SetText("sheets", service.Address());
  engine::Settings::SetText("sheets.Data_Audio", "audio");
  Document& audio = Document::Find("Data_Audio");
  for (auto& sheet : audio.AllSheets()) engine::Settings::SetText("sheets." + std::string(sheet->name), worksheetId);
  Log log;
  int reported = 0;
  audio.Reload({&audio, [&] {
                  ++reported;
                  for (auto& sheet : audio.AllSheets()) EXPECT_TRUE(sheet->ContainsKey("only")) << sheet->name;
                }});
  EXPECT_TRUE(world::Await([&] { return reported > 0; }, 5)) << (log.lines.empty() ? "" : log.lines.back());
  world::Frames(5);
  EXPECT_EQ(reported, 1);
}

// The program `sheets` writes this text from the current data sheets.
TEST(EconomyText, WrittenFromTheSheetsChangesNothing) {
  namespace fs = std::filesystem;
  const fs::path program = fs::read_symlink("/proc/self/exe").parent_path() / "sheets",
                 sheets = fs::path(engine::AssetPath("fonts.txt")).parent_path().parent_path() / "src/game/data/sheets",
                 file = fs::path(testing::TempDir()) / "economy.txt";
  const std::string command = "'" + program.string() + "' '" + sheets.string() + "' --economy '" + file.string() +
      "' common/SlotCases common/CashPacks common/Levels cars/paint";
  ASSERT_EQ(std::system(command.c_str()), 0);
  const auto values = [] {
    std::string all;
    for (auto slot : Data_Common::SlotCases()) all += slot->id + " " + std::to_string(slot->timeToOpen) + " ";
    for (auto pack : Data_Common::CashPacks()) all += std::to_string(pack->goldCost) + " " + pack->de + " ";
    for (auto paint : Data_Cars::paint()) all += paint->id + " " + std::to_string(paint->levelUnlocked) + " ";
    return all;
  };
  const std::string before = values(), text = engine::Files::ReadAllText(file);
  Log log;
  DataJSON::Load(text);
  EXPECT_THAT(log.lines, testing::Contains("Can't Load Data_Common.Settings"));  // the text omits it
  const std::string levels = "Data_Common." + std::string(levelsInEconomyKey);
  const std::vector<std::string> keys{"Data_Common.SlotCases", "Data_Common.CashPacks", levels, "Data_Cars.paint"};
  for (const std::string& loaded : keys) EXPECT_THAT(log.lines, testing::Not(testing::Contains(testing::HasSubstr(loaded))));
  EXPECT_EQ(values(), before);
  server::Table::ApplyEconomy(text);
  EXPECT_EQ(server::Table::Of("common/CashPacks").First().Number("goldCost"), Data_Common::CashPacks().Item(0)->goldCost);
  server::Table::ApplyEconomy("");
  fs::remove(file);
}

TEST(EconomyText, ReloadsTheSheetsThatItHas) {
  const auto entry = [](const std::string& key, const std::string& worksheet) {
    return key + std::string(economyAssign) + worksheet + std::string(economySeparator);
  };
  const std::string ignored = std::string(economyAssign) + "a third part";
  const std::string unknownKeys = entry("\nData_Cars.paint", "{}") + entry("Data_Cars.SubCategory", "{}");
  Log log;
  DataJSON::Load(entry("Data_Cars.tyre", Feed(tyres) + ignored) + "no entry" + std::string(economySeparator) + unknownKeys);
  EXPECT_EQ(Data_Cars::tyre().Length(), 2);
  EXPECT_EQ(log.lines.front(), "Can't Load Data_Common.Settings");
  EXPECT_EQ(log.lines.back(), "Can't Load Data_UI.MessagePopup");

  const std::string sameKeyTwice = entry("Data_Cars.tyre", Feed({tyres[0]})) + entry("Data_Cars.tyre", "x");
  EXPECT_THROW(DataJSON::Load(sameKeyTwice), std::invalid_argument);
  EXPECT_EQ(Data_Cars::tyre().Length(), 2);
}
