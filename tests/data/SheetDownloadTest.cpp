// Developers can reload data sheets from the service that hosts the online spreadsheets.
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include "engine/storage/Settings.h"
#include "game/data/Document.h"
#include "game/data/sheets/cars/tyre.h"
#include "tests/HttpServer.h"
#include "tests/World.h"
#include "tests/data/Worksheet.h"

using engine::Settings;

namespace {

// The settings contain the address of the service. Each test adds the keys of the document and its worksheets.
struct SheetDownload : testing::Test {
  static constexpr const char* worksheetId = "od6";  // the id that the service gives to the first worksheet of a document
  HttpServer service;
  world::CapturedLog log;
  bool isLoaded = false;

  // Starts a service with a document that has this key. Its only worksheet has the id worksheetId.
  void StartService(const std::string& documentKey, const Worksheet& worksheet) {
    const std::string path = "/feeds/cells/" + documentKey + "/" + worksheetId + "/public/basic";
    service.Get(path, [worksheet](const httplib::Request& request, httplib::Response& answer) {
      const bool isJsonRequested = request.get_param_value("alt") == "json-in-script";
      answer.set_content(isJsonRequested ? ExportWorksheet(worksheet) : "", "text/javascript");
    });
    service.Start();
    Settings::SetText("sheets", service.Address());
  }
  void ReloadTyres() {
    Data_Cars::tyre().Reload(engine::Then([this] { isLoaded = true; }));
  }
};

}  // namespace

TEST_F(SheetDownload, ReportsAMissingSetting) {
  StartService("cars-key", twoTyres);
  ReloadTyres();
  EXPECT_THAT(
      log.lines, testing::ElementsAre("error: Data_Cars.tyre can't be reloaded: the setting \"sheets.Data_Cars\" is missing"));
}

TEST_F(SheetDownload, ChangesNothingIfItFails) {
  StartService("cars-key", twoTyres);
  Settings::SetText("sheets.Data_Cars", "cars-key");
  Settings::SetText("sheets.Data_Cars.tyre", "moved");
  ReloadTyres();
  EXPECT_TRUE(world::Await([&] { return !log.lines.empty(); }));
  EXPECT_THAT(log.lines, testing::ElementsAre("error: Data_Cars.tyre can't be reloaded: the service returned status 404"));
  EXPECT_FALSE(isLoaded);
  EXPECT_EQ(Data_Cars::tyre().Length(), 10);
}

TEST_F(SheetDownload, FetchesTheWorksheetInTheSettings) {
  StartService("cars-key", twoTyres);
  Settings::SetText("sheets.Data_Cars", "cars-key");
  Settings::SetText("sheets.Data_Cars.tyre", worksheetId);
  ReloadTyres();
  EXPECT_TRUE(world::Await([&] { return isLoaded; }));
  EXPECT_EQ(Data_Cars::tyre().Length(), 2);
  EXPECT_TRUE(Data_Cars::tyre().Item("b"));
  world::Frames(1);
  EXPECT_FALSE(engine::SceneObject::Find("SheetReload")) << "the object that has loaded the sheet should be destroyed";
}

TEST_F(SheetDownload, OfADocumentReportsOnceAllItsSheetsAreLoaded) {
  const std::vector<std::string> labels(40, "label");  // more columns than any sheet of the document has
  StartService("audio-key", {labels, {"only"}});
  Settings::SetText("sheets.Data_Audio", "audio-key");
  Document& audio = Document::Find("Data_Audio");
  for (auto& sheet : audio.AllSheets()) Settings::SetText("sheets." + std::string(sheet->name), worksheetId);

  int reports = 0;
  audio.Reload(engine::Then([&] {
    ++reports;
    for (auto& sheet : audio.AllSheets()) EXPECT_TRUE(sheet->ContainsKey("only")) << sheet->name;
  }));
  EXPECT_TRUE(world::Await([&] { return reports > 0; }, /*seconds=*/5)) << (log.lines.empty() ? "" : log.lines.back());
  world::Frames(5);  // a second report would come within a few frames
  EXPECT_EQ(reports, 1);
}
