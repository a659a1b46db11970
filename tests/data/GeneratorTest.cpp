#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>
#include <vector>

using testing::EndsWith, testing::HasSubstr;

// Runs `sheets`, the program that checks the data sheets and generates C++ from them, on a small document that the test writes. For
// the format of the files, see src/game/data/sheets/README.md.
class Generator : public testing::Test {
 protected:
  using Sheet = std::vector<std::vector<std::string>>;  // rows of cells

  Generator() { WriteDocument(); }
  ~Generator() override { std::filesystem::remove_all(temporaryFolder); }

  // Writes a document with two sheets: Kinds contains texts, and the rows of `things` refer to them.
  void WriteDocument() {
    std::filesystem::remove_all(temporaryFolder);
    Write("documents.txt", "Data_Small\n  Kinds game/data/DCopy\n  things game/data/cars/DPart\n");
    WriteSheet(kinds, {kindColumns, {"Colours", "red,<b>blue</b> {0}"}, {"Other One", "one|two"}});
    WriteSheet(things, {thingColumns, {"=level", "Colours"}, {"a", "Colours,OtherOne"}, {"a", ""}});
    Write("ids.txt", "level = small.Kinds\nnone\n");        // the cells of columns called "level" are ids of Kinds, or "none"
    Write("languages/lists.txt", "small.Kinds Colours\n");  // the text of this row is a list
    Write("../Enums.h", "ENUM(eSize, Small = 1, Large);\n");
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
  // Returns the program's output for the document with one sheet replaced.
  std::string RunWith(const std::string& file, const Sheet& rows) {
    WriteDocument();
    WriteSheet(file, rows);
    return Run();
  }

  const std::string kinds = "small/Kinds.tsv";
  const std::string things = "small/things.tsv";
  const std::string germanKinds = "languages/de/small.Kinds.tsv";
  const std::vector<std::string> kindColumns{"id", "@languages"};
  const std::vector<std::string> thingColumns{"id", "Kinds[] kinds", "string level"};
  const std::filesystem::path temporaryFolder = std::filesystem::temp_directory_path() / ("sheets" + std::to_string(getpid()));
  const std::filesystem::path folder = temporaryFolder / "game/data/sheets";
};

// ---- checks

TEST_F(Generator, AcceptsValidSheets) { EXPECT_EQ(Run(), ""); }

TEST_F(Generator, RefusesDamagedRows) {
  EXPECT_THAT(
      RunWith(kinds, {kindColumns, {"Colours"}, {"Other One", "one"}}), HasSubstr("Kinds.tsv:2: error: 1 instead of 2 cells"));
  EXPECT_THAT(RunWith(kinds, {kindColumns, {"Colours", ""}, {"End", "\r"}}),
      HasSubstr("Kinds.tsv:3: error: the line ends in a carriage return"));
}

TEST_F(Generator, RefusesIdsThatCannotBecomeAccessors) {
  EXPECT_THAT(RunWith(kinds, {kindColumns, {"Colours", ""}, {"??", ""}}),
      HasSubstr("Kinds.tsv:3: error: the id \"??\" doesn't result in a valid"));
  EXPECT_THAT(
      RunWith(kinds, {kindColumns, {"Colours", ""}, {"Random", ""}}), HasSubstr("the id \"Random\" doesn't result in a valid"))
      << "the generated class has a function of this name";
}

TEST_F(Generator, RefusesUnknownReferences) {
  EXPECT_THAT(RunWith(things, {thingColumns, {"a", "colours", ""}, {"b", "", ""}}),
      HasSubstr("things.tsv:2: error: kinds: Kinds has no row colours"))
      << "the row begins with a capital letter";
  EXPECT_THAT(RunWith(things, {{"id", "string level"}, {"a", "Colour"}, {"b", "none"}}),
      HasSubstr("things.tsv:2: error: no row \"Colour\" in small.Kinds"));
  EXPECT_THAT(RunWith(things, {{"id", "string level"}, {"=level", "Color"}, {"a"}, {"b"}}),
      HasSubstr("things.tsv:2: error: no row \"Color\" in small.Kinds"));
  EXPECT_THAT(RunWith("ids.txt", {{"level = small.Sorts"}}), HasSubstr("ids.txt:1: error: unknown sheet: small.Sorts"));
}

TEST_F(Generator, RefusesValuesOfAnotherTypeThanTheirColumn) {
  EXPECT_THAT(RunWith(things, {{"id", "+kind size"}, {"a", "1"}, {"b", "2"}}), HasSubstr("\"kind size\" has no valid column type"));
  EXPECT_THAT(RunWith(things, {{"id", "enum size"}, {"a", "Large"}, {"b", "Smal"}}),
      HasSubstr("things.tsv:3: error: size: \"Smal\" is not a valid size; valid values: Large, Small"));
  EXPECT_THAT(RunWith(things, {{"id", "float mass"}, {"a", "1.5"}, {"b", "1,5"}}),
      HasSubstr("things.tsv:3: error: mass: \"1,5\" is not a valid float"));
  EXPECT_THAT(RunWith(things, {{"id", "int[] costs"}, {"a", /*ends in a letter O*/ "10,2O"}, {"b", ""}}),
      HasSubstr("things.tsv:2: error: costs: \"2O\" is not a valid int"));
  EXPECT_THAT(RunWith(things, {{"id", "int cost"}, {"a", "3000000000"}, {"b", ""}}),
      HasSubstr("things.tsv:2: error: cost: \"3000000000\" is not a valid int"));
}

TEST_F(Generator, RefusesTranslationsThatDoNotMatchTheEnglishText) {
  const std::string english = "red,<b>blue</b> {0}";
  EXPECT_THAT(RunWith(germanKinds, {{"Colours", english, "rot,<b>blau</b> {1}"}}), HasSubstr("other placeholders"));
  EXPECT_THAT(RunWith(germanKinds, {{"Colours", english, "rot,blau {0}"}}), HasSubstr("other tags"));
  EXPECT_THAT(RunWith(germanKinds, {{"Colours", english, "rot und <b>blau</b> {0}"}}), HasSubstr("another number of items"));
  EXPECT_THAT(RunWith(germanKinds, {{"OtherOne", "one|two", "eins und zwei"}}), HasSubstr("another number of \"|\" parts"));
  EXPECT_THAT(RunWith(germanKinds, {{"Green", "green", "grün"}}), HasSubstr("the sheet has no row Green"));
}

// ---- generated headers

// The header of a sheet declares an accessor for each row, and the members marked with "+". If it has only gained accessors, it
// keeps its old time stamp, so that the build doesn't compile all code that includes it.
TEST_F(Generator, KeepsTheTimeStampOfHeadersThatOnlyGainRows) {
  const std::filesystem::path outputFolder = temporaryFolder / "made";
  const std::filesystem::path header = outputFolder / "game/data/sheets/small/things.h";
  const std::string generate = " '" + outputFolder.string() + "'";
  const struct {
    const char* change;
    Sheet things;
    bool isNewer;
  } cases[] = {
      // The second row "a" keeps its accessor a01, although its position changes.
      {"a new row", {{"id", "int price"}, {"a", "1"}, {"between", "2"}, {"a", "3"}}, false},
      {"a removed row: code that uses it has to be compiled, to report the error", {{"id", "int price"}, {"a", "1"}}, true},
      {"a new field of the rows", {{"id", "+int weight"}, {"a", "1"}, {"a", "2"}}, true},
  };
  for (const auto& c : cases) {
    WriteDocument();
    Run(generate);
    const auto earlier = std::filesystem::last_write_time(header) - std::chrono::hours(1);
    std::filesystem::last_write_time(header, earlier);

    WriteSheet(things, c.things);
    EXPECT_EQ(Run(generate), "");
    EXPECT_EQ(std::filesystem::last_write_time(header) != earlier, c.isNewer) << c.change;
  }
}

// ---- other commands

TEST_F(Generator, KeepsTranslationsOfRewordedTexts) {
  const auto translations = [](const char* english) {
    return Sheet{{"// Farben"}, {"OtherOne", "one|two", "eins|zwei"}, {"Colours", english, "rot,<b>blau</b> {0}"}};
  };
  WriteSheet(germanKinds, translations(/*english=*/"red,<b>azure</b> {0}"));
  EXPECT_THAT(Run(), EndsWith("are not used: Colours\n")) << "the sheet has \"blue\" now";
  EXPECT_THAT(Run(" --reworded small/Kinds Colour"), HasSubstr("has no text Colour")) << "a misspelt id";

  EXPECT_EQ(Run(" --reworded small/Kinds Colours"), "");
  EXPECT_EQ(Run(), "") << "the translation is still unused";
  std::ostringstream updated;
  updated << std::ifstream(folder / germanKinds).rdbuf();
  EXPECT_EQ(updated.str(), TextOf(translations(/*english=*/"red,<b>blue</b> {0}")));
}

TEST_F(Generator, ListsTheCellsOfARow) {
  WriteSheet(things, {{"id", "int price", "string level", "bool isNew"}, {"=price", "5"}, {"a", "Colours", "true"}});
  EXPECT_THAT(Run(" --row small/things a"),
      EndsWith("things.tsv:3\n   1  id  a\n   =  price  5\n   2  level  Colours\n   3  isNew  true\n"));
}
