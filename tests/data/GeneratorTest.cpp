#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>
#include <vector>

// Runs `sheets`, the program that checks the data sheets and generates C++ from them, on a small document that the test writes. For
// the format of the files, see src/game/data/sheets/README.md.
class Generator : public testing::Test {
 protected:
  using Sheet = std::vector<std::vector<std::string>>;  // rows of cells

  Generator() { WriteDocument(); }
  ~Generator() override { std::filesystem::remove_all(temporaryFolder); }

  void WriteDocument() {
    Write("../Enums.h", "ENUM(eSize, Small = 1, Large);\n");
    Write("documents.txt", "Data_Small\n  Kinds game/data/DCopy\n  things game/data/cars/DPart\n");
    Write("ids.txt", "level = small.Kinds\nnone\n");  // columns called "level" contain ids of Kinds, or "none"
    Write("languages/lists.txt", "small.Kinds Colours\n");
    WriteSheet("small/Kinds.tsv", {kindColumns, {"Colours", "red,<b>blue</b> {0}"}, {"Other One", "one|two"}});
    const std::vector<std::string> sameLevelInAllRows{"=level", "Colours"};
    WriteSheet("small/things.tsv", {thingColumns, sameLevelInAllRows, {"a", "Colours,OtherOne"}, {"a", ""}});
  }
  void Write(const std::string& file, const std::string& text) {
    std::filesystem::create_directories((folder / file).parent_path());
    std::ofstream(folder / file) << text;
  }
  void WriteSheet(const std::string& file, const Sheet& rows) { Write(file, TextOf(rows)); }
  static std::string TextOf(const Sheet& rows) {
    std::string text;
    for (const auto& row : rows)
      for (size_t i = 0; i < row.size(); ++i) text += row[i] + (i + 1 < row.size() ? '\t' : '\n');
    return text;
  }

  // Runs the program, and returns its output. options: follow the folder on its command line
  std::string Run(const std::string& options = "") {
    const auto program = std::filesystem::canonical("/proc/self/exe").parent_path() / "sheets";
    FILE* const run = popen(("'" + program.string() + "' '" + folder.string() + "'" + options + " 2>&1").c_str(), "r");
    if (!run) throw std::runtime_error("can't start " + program.string());
    std::string output;
    char part[256];
    while (fgets(part, sizeof part, run)) output += part;
    pclose(run);
    return output;
  }

  const std::vector<std::string> kindColumns{"id", "@languages"};
  const std::vector<std::string> thingColumns{"id", "Kinds[] kinds", "string level"};
  const std::filesystem::path temporaryFolder = std::filesystem::temp_directory_path() / ("sheets" + std::to_string(getpid()));
  const std::filesystem::path folder = temporaryFolder / "game/data/sheets";
};

TEST_F(Generator, RefusesInvalidSheets) {
  ASSERT_EQ(Run(), "");
  const char *kinds = "small/Kinds.tsv", *things = "small/things.tsv", *german = "languages/de/small.Kinds.tsv";
  const struct {
    const char* fault;
    const char* file;
    Sheet rows;
    const char* complaint;
  } cases[] = {
      {"a missing cell", kinds, {kindColumns, {"Colours"}, {"Other One", "one"}}, "Kinds.tsv:2: error: 1 instead of 2 cells"},
      {"an id without letters", kinds, {kindColumns, {"Colours", ""}, {"??", ""}},
          "Kinds.tsv:3: error: the id \"??\" doesn't result in a valid"},
      {"an id that is a name of the generated class", kinds, {kindColumns, {"Colours", ""}, {"Random", ""}},
          "the id \"Random\" doesn't result in a valid"},
      {"a line end of Windows", kinds, {kindColumns, {"Colours", ""}, {"End", "\r"}},
          "Kinds.tsv:3: error: the line ends in a carriage return"},
      {"a reference in lower case", things, {thingColumns, {"a", "colours", ""}, {"b", "", ""}},
          "things.tsv:2: error: kinds: Kinds has no row colours"},
      {"a text that should be an id", things, {{"id", "string level"}, {"a", "Colour"}, {"b", "none"}},
          "things.tsv:2: error: no row \"Colour\" in small.Kinds"},
      {"an unknown id for all rows", things, {{"id", "string level"}, {"=level", "Color"}, {"a"}, {"b"}},
          "things.tsv:2: error: no row \"Color\" in small.Kinds"},
      {"a rule for an unknown sheet", "ids.txt", {{"level = small.Sorts"}}, "ids.txt:1: error: unknown sheet: small.Sorts"},
      {"an unknown column type", things, {{"id", "+kind size"}, {"a", "1"}, {"b", "2"}}, "\"kind size\" has no valid column type"},
      {"a misspelt enumerator", things, {{"id", "enum size"}, {"a", "Large"}, {"b", "Smal"}},
          "things.tsv:3: error: size: \"Smal\" is not a valid size; valid values: Large, Small"},
      {"a decimal comma", things, {{"id", "float mass"}, {"a", "1.5"}, {"b", "1,5"}},
          "things.tsv:3: error: mass: \"1,5\" is not a valid float"},
      {"a letter O in a number", things, {{"id", "int[] costs"}, {"a", "10,2O"}, {"b", ""}},
          "things.tsv:2: error: costs: \"2O\" is not a valid int"},
      {"a number beyond the range of int", things, {{"id", "int cost"}, {"a", "3000000000"}, {"b", ""}},
          "things.tsv:2: error: cost: \"3000000000\" is not a valid int"},
      {"a translation of a missing row", german, {{"Green", "green", "grün"}}, "the sheet has no row Green"},
      {"a wrong placeholder", german, {{"Colours", "red,<b>blue</b> {0}", "rot,<b>blau</b> {1}"}}, "other placeholders"},
      {"a missing tag", german, {{"Colours", "red,<b>blue</b> {0}", "rot,blau {0}"}}, "other tags"},
      {"a missing item", german, {{"Colours", "red,<b>blue</b> {0}", "rot und <b>blau</b> {0}"}}, "another number of items"},
      {"a missing part", german, {{"OtherOne", "one|two", "eins und zwei"}}, "another number of \"|\" parts"},
  };
  for (const auto& c : cases) {
    WriteDocument();
    WriteSheet(c.file, c.rows);
    EXPECT_THAT(Run(), testing::HasSubstr(c.complaint)) << c.fault;
    std::filesystem::remove(folder / c.file);
  }
}

// The header of a sheet declares an accessor for each row, and the members marked with "+". If it has only gained accessors, it
// keeps its old time stamp, so that the build doesn't compile all code that includes it.
TEST_F(Generator, OnlyNewRowsDoNotRecompileTheCodeThatIncludesTheirSheet) {
  const std::filesystem::path outputFolder = temporaryFolder / "made";
  const std::filesystem::path header = outputFolder / "game/data/sheets/small/things.h";
  const struct {
    const char* change;
    Sheet things;
    bool compilesAll;
  } cases[] = {
      // The second row "a" keeps its accessor a01, although its position changes.
      {"a new row", {{"id", "int price"}, {"a", "1"}, {"between", "2"}, {"a", "3"}}, false},
      {"a removed row: code that uses it has to be compiled, to report the error", {{"id", "int price"}, {"a", "1"}}, true},
      {"a new field of the rows", {{"id", "+int weight"}, {"a", "1"}, {"a", "2"}}, true},
  };
  for (const auto& c : cases) {
    WriteDocument();
    Run(" '" + outputFolder.string() + "'");
    const auto earlier = std::filesystem::last_write_time(header) - std::chrono::hours(1);
    std::filesystem::last_write_time(header, earlier);

    WriteSheet("small/things.tsv", c.things);
    EXPECT_EQ(Run(" '" + outputFolder.string() + "'"), "");
    const bool isNewer = std::filesystem::last_write_time(header) != earlier;
    EXPECT_EQ(isNewer, c.compilesAll) << c.change;
  }
}

TEST_F(Generator, KeepsTranslationsOfRewordedTexts) {
  const auto translations = [](const char* english) {
    return Sheet{{"// Farben"}, {"OtherOne", "one|two", "eins|zwei"}, {"Colours", english, "rot,<b>blau</b> {0}"}};
  };
  WriteSheet("languages/de/small.Kinds.tsv", translations(/*english=*/"red,<b>azure</b> {0}"));
  EXPECT_THAT(Run(), testing::EndsWith("are not used: Colours\n")) << "the sheet has \"blue\" now";
  EXPECT_THAT(Run(" --reworded small/Kinds Colour"), testing::HasSubstr("has no text Colour")) << "a misspelt id";

  EXPECT_EQ(Run(" --reworded small/Kinds Colours"), "");
  EXPECT_EQ(Run(), "") << "the translation is still unused";
  std::ostringstream updated;
  updated << std::ifstream(folder / "languages/de/small.Kinds.tsv").rdbuf();
  EXPECT_EQ(updated.str(), TextOf(translations("red,<b>blue</b> {0}")));
}

TEST_F(Generator, ListsTheCellsOfARow) {
  WriteSheet("small/things.tsv", {{"id", "int price", "string level", "bool isNew"}, {"=price", "5"}, {"a", "Colours", "true"}});
  EXPECT_THAT(Run(" --row small/things a"),
      testing::EndsWith("things.tsv:3\n   1  id  a\n   =  price  5\n   2  level  Colours\n   3  isNew  true\n"));
}
