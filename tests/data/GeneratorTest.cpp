#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <filesystem>
#include <fstream>
#include <sstream>

// Runs `sheets`, the program with which the build checks the data sheets, on a small document that the test writes.
class Generator : public testing::Test {
 protected:
  void SetUp() override {
    Write("../Enums.h", "ENUM(eSize, Small = 1, Large);\n");
    Write("documents.txt", "Data_Small\n  Kinds game/data/DCopy\n  things game/data/cars/DPart\n");
    Write("ids.txt", "level = small.Kinds\nnone\n");
    Write("languages/lists.txt", "small.Kinds Colours\n");
    Write("small/Kinds.tsv", "id\t@languages\nColours\tred,<b>blue</b> {0}\nOther One\tone|two\n");
    Write("small/things.tsv", "id\tKinds[] kinds\tstring level\n=level\tColours\na\tColours,OtherOne\na\t\n");
  }
  void TearDown() override { std::filesystem::remove_all(src); }
  void Write(const std::string& file, const std::string& text) {
    std::filesystem::create_directories((folder / file).parent_path());
    std::ofstream(folder / file) << text;
  }
  std::string Run(const std::string& options = "") {  // returns its output
    auto program = std::filesystem::canonical("/proc/self/exe").parent_path() / "sheets";
    FILE* run = popen(("'" + program.string() + "' '" + folder.string() + "'" + options + " 2>&1").c_str(), "r");
    std::string output;
    char part[256];
    while (fgets(part, sizeof part, run)) output += part;
    pclose(run);
    return output;
  }
  const std::filesystem::path src = std::filesystem::temp_directory_path() / ("sheets" + std::to_string(getpid()));
  const std::filesystem::path folder = src / "game/data/sheets";
};

TEST_F(Generator, RefusesInvalidSheets) {
  ASSERT_EQ(Run(), "");
  struct {
    const char *file, *text, *complaint;
  } cases[] = {{"small/Kinds.tsv", "id\t@languages\nColours\nOther One\tone\n", "Kinds.tsv:2: error: 1 cells instead of 2"},
      {"small/Kinds.tsv", "id\t@languages\nColours\t\n??\t\n", "Kinds.tsv:3: error: the id \"??\" doesn't result in a valid"},
      {"small/Kinds.tsv", "id\t@languages\nColours\t\nRandom\t\n", "the id \"Random\" doesn't result in a valid"},
      {"small/Kinds.tsv", "id\t@languages\nColours\t\nEnd\t\r\n", "Kinds.tsv:3: error: the line ends in a carriage return"},
      {"small/things.tsv", "id\tKinds[] kinds\tstring level\na\tcolours\t\nb\t\t\n",
          "things.tsv:2: error: kinds: Kinds has no row colours"},
      {"small/things.tsv", "id\tstring level\na\tColour\nb\tnone\n", "things.tsv:2: error: no row \"Colour\" in small.Kinds"},
      {"small/things.tsv", "id\t+kind size\na\t1\nb\t2\n", "\"kind size\" has no valid column type"},
      {"small/things.tsv", "id\tenum size\na\tLarge\nb\tSmal\n",
          "things.tsv:3: error: size: \"Smal\" is not a valid size; valid values: Large, Small"},
      {"small/things.tsv", "id\tfloat mass\na\t1.5\nb\t1,5\n", "things.tsv:3: error: mass: \"1,5\" is not a valid float"},
      {"small/things.tsv", "id\tint[] costs\na\t10,2O\nb\t\n", "things.tsv:2: error: costs: \"2O\" is not a valid int"},
      {"languages/de/small.Kinds.tsv", "Green\tgreen\tgrün\n", "the sheet has no row Green"},
      {"languages/de/small.Kinds.tsv", "Colours\tred,<b>blue</b> {0}\trot,<b>blau</b> {1}\n", "other placeholders"},
      {"languages/de/small.Kinds.tsv", "Colours\tred,<b>blue</b> {0}\trot,blau {0}\n", "other tags"},
      {"languages/de/small.Kinds.tsv", "Colours\tred,<b>blue</b> {0}\trot und <b>blau</b> {0}\n", "another number of items"},
      {"languages/de/small.Kinds.tsv", "OtherOne\tone|two\teins und zwei\n", "another number of \"|\" parts"}};
  for (auto& c : cases) {
    SetUp();
    Write(c.file, c.text);
    EXPECT_THAT(Run(), testing::HasSubstr(c.complaint));
    std::filesystem::remove(folder / c.file);
  }
}

TEST_F(Generator, ANewRowDoesNotRecompileTheCodeThatIncludesItsSheet) {
  const std::filesystem::path made = src / "made", header = made / "game/data/sheets/small/things.h";
  struct {
    const char* things;
    bool compilesAll;
  } cases[] = {{"id\tint price\na\t1\nbetween\t2\na\t3\n", false},
      {"id\tint price\na\t1\n", true},  // code that uses the removed row has to fail
      {"id\t+int weight\na\t1\na\t2\n", true}};
  for (auto& c : cases) {
    SetUp();
    Run(" '" + made.string() + "'");
    const auto time = std::filesystem::last_write_time(header) - std::chrono::hours(1);
    std::filesystem::last_write_time(header, time);
    Write("small/things.tsv", c.things);
    EXPECT_EQ(Run(" '" + made.string() + "'"), "");
    EXPECT_EQ(std::filesystem::last_write_time(header) != time, c.compilesAll) << c.things;
  }
}

TEST_F(Generator, KeepsTranslationsOfRewordedTexts) {
  const std::string before = "// Farben\nOtherOne\tone|two\teins|zwei\nColours\t", after = "\trot,<b>blau</b> {0}\n";
  Write("languages/de/small.Kinds.tsv", before + "red,<b>azure</b> {0}" + after);
  EXPECT_THAT(Run(), testing::EndsWith("are not used: Colours\n"));
  EXPECT_THAT(Run(" --reworded small/Kinds Colour"), testing::HasSubstr("has no text Colour"));
  EXPECT_EQ(Run(" --reworded small/Kinds Colours"), "");
  EXPECT_EQ(Run(), "") << "German is shown again";
  std::ostringstream now;
  now << std::ifstream(folder / "languages/de/small.Kinds.tsv").rdbuf();
  EXPECT_EQ(now.str(), before + "red,<b>blue</b> {0}" + after);
}

TEST_F(Generator, ListsTheCellsOfARow) {
  Write("small/things.tsv", "id\tint price\tstring level\tbool isNew\n=price\t5\na\tColours\ttrue\n");
  EXPECT_THAT(Run(" --row small/things a"),
      testing::EndsWith("things.tsv:3\n   1  id  a\n   =  price  5\n   2  level  Colours\n   3  isNew  true\n"));
}
