/*
 * Loads small worksheets into compiled data sheets and checks what becomes of the old row objects,
 * how cells turn into field values and which texts are refused. A test turns a Worksheet or single
 * cells into text, hands it to Reload and reads the sheet back through Item, Length or an
 * accessor. The sheets are shared between tests, and several tests start from the ten compiled
 * tyres, so the compiled rows must be back in place before the next test runs.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/cars/paint.h"
#include "game/data/sheets/cars/tyre.h"
#include "tests/World.h"
#include "tests/data/Worksheet.h"

TEST(Reload, OverwritesTheExistingRows) {
  const Row<DPart> first = Data_Cars::tyre().Item(0);
  int calls = 0;
  Data_Cars::tyre().Reload(ExportWorksheet(twoTyres), engine::Then([&] { ++calls; }));
  EXPECT_EQ(calls, 1);
  EXPECT_EQ(Data_Cars::tyre().Length(), 2);
  // The handle taken before the reload still equals the row at position 0 and now reads the new
  // id, so Reload fills the existing object instead of replacing it.
  EXPECT_EQ(Data_Cars::tyre().Item(0), first);
  EXPECT_EQ(first->id, "a");
}

// Accessors are named after the compiled ids.
TEST(Reload, AccessorsReturnTheRowThatIsNowAtTheSamePosition) {
  Data_Cars::tyre().Reload(ExportWorksheet(twoTyres));
  EXPECT_EQ(Data_Cars::tyre().tyre00()->id, "a");
}

TEST(Reload, RowsThatTheWorksheetLacksStayForTheCarsThatUseThem) {
  const Row<DPart> dropped = Data_Cars::tyre().tyre09();
  world::CapturedLog log;
  Data_Cars::tyre().Reload(ExportWorksheet(twoTyres));
  EXPECT_EQ(Data_Cars::tyre().tyre09(), dropped);
  EXPECT_EQ(dropped->id, "tyre09");
  EXPECT_THAT(log.lines,
      testing::ElementsAre("warning: Tabulor: Row mismatch, loaded data contains 2 rows wheras the compiled code expects 10 rows"));
}

TEST(Reload, RowsThatReturnAreUsedAgain) {
  const Row<DPart> third = Data_Cars::tyre().tyre02();
  Worksheet threeTyres = twoTyres;
  threeTyres.push_back({"c", "Tyre"});
  Data_Cars::tyre().Reload(ExportWorksheet(twoTyres));
  Data_Cars::tyre().Reload(ExportWorksheet(threeTyres));
  EXPECT_EQ(Data_Cars::tyre().Item("c"), third);
}

TEST(Reload, ReadsCellsAsPeopleEnterThem) {
  auto& paint = Data_Cars::paint();
  const Row<DCar> excludedCar = paint.Item(0)->filterBlack[0];
  // Cells are assigned to the fields of a paint by their order. The labels don't matter, except that columns with // are skipped.
  const struct {
    const char* label;
    const char* cell;
  } columns[] = {
      {"id", "red"},
      {"// note", "skipped"},
      {"part type", "Paint"},
      {"level", " +1,007 "},
      {"subcategory", "SubCat_Any"},
      {"fits", "suv"},
      {"doesn't fit", "suv"},
      {"rarity", ""},
      {"index", "no number"},
      {"power", "1,250.5"},
      {"en", "say \\\"hi\\\"\\nyou"},
      {"de", /*a line feed, too*/ "d\\r"},
      {"es", ""},
      {"zh", ""},
      {"zt", ""},
      {"ja", ""},
      {"ko", ""},
      {"fr", ""},
      {"it", ""},
      {"pt", ""},
      {"ru", ""},
  };
  std::vector<std::string> labels;
  std::vector<std::string> cells;
  for (auto& [label, cell] : columns) {
    labels.push_back(label);
    cells.push_back(cell);
  }
  // The header is the first row with a cell in column A, so the labels may come second. Of the
  // three rows below them, just the one that starts with "red" becomes a data row, hence the
  // length of 1.
  paint.Reload(ExportWorksheet({
      {"", "skipped, since column A is empty"},
      labels,
      {"// skipped", "x", "Paint"},
      cells,
      {"", "skipped, since it has no id", "Paint"},
  }));

  ASSERT_EQ(paint.Length(), 1);
  const auto row = paint.Item(0);
  EXPECT_EQ(row->id, "red");
  EXPECT_EQ(row->levelUnlocked, 1007) << "spreadsheets separate thousands";
  EXPECT_EQ(row->rarity, eRarity::NULL_);
  // Text that isn't a number becomes 0 without an error, whereas an unknown enumerator makes
  // Reload throw.
  EXPECT_EQ(row->index, 0);
  EXPECT_EQ(row->decalPower, 1250.5f);
  EXPECT_EQ(row->en, "say \"hi\"\nyou");
  EXPECT_EQ(row->de, "d\n");
  EXPECT_EQ(row->ru, "");
  EXPECT_EQ(row->filterBlack[0], excludedCar) << "a reload keeps references to other rows, so the cell \"suv\" is ignored";
}

TEST(Reload, InvalidTextsChangeNothing) {
  Worksheet badEnumerator = twoTyres;
  // Index 2 is the second data row, after the header and "a". As the fault follows a valid row,
  // finding tyre00 still at position 0 shows that "a" wasn't written before "b" had been checked.
  badEnumerator[2][1] = "tyre";
  // A parser that calls itself for each bracket could exhaust the stack here, which would end the
  // process instead of throwing an exception.
  const std::string manyBrackets(200000, '[');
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
      {"endless nesting", "{" + manyBrackets + "}", "Data_Cars.tyre"},
  };
  for (auto& [fault, text, reported] : cases) {
    SCOPED_TRACE(fault);
    try {
      Data_Cars::tyre().Reload(text);
      FAIL() << "the text was accepted";
    } catch (const std::invalid_argument& e) {
      EXPECT_THAT(e.what(), testing::HasSubstr(reported));
    }
    EXPECT_EQ(Data_Cars::tyre().Length(), 10);
    EXPECT_EQ(Data_Cars::tyre().Item(0)->id, "tyre00");
  }
}

TEST(Reload, EmptyRowsNeedNoMemory) {
  // The two filled rows are almost a billion rows apart. Storage for the rows between them would
  // be huge, and "far" has to end up at position 0.
  Data_Cars::tyre().Reload(ExportCells({{"A1", "id"}, {"B1", "enum partType"}, {"A999999999", "far"}, {"B999999999", "Tyre"}}));
  EXPECT_EQ(Data_Cars::tyre().Item(0)->id, "far");
}
