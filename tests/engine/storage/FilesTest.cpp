/*
 * Checks how Files decodes, encodes and splits texts, creates folders, measures and deletes files,
 * and behaves when a write fails. The tests write their input with Files itself and look at the
 * result through it, at paths that InDataFolder builds. Only the names in a folder are listed with
 * the standard library.
 */
#include <filesystem>
#include <set>
#include "engine/storage/Files.h"
#include "tests/World.h"

using namespace engine;
using namespace std::string_view_literals;

static std::string InDataFolder(const std::string& path) { return Files::DataFolder() + "/" + path; }

// ---- texts

TEST(Files, TextsAreDecodedByTheirByteOrderMark) {
  // In the last row, the units DE00, D83D and the final D83D have no partner, so each becomes
  // U+FFFD, while the h between them is kept.
  const struct {
    const char* encoding;
    // A view made with the suffix sv has a length of its own, so the zero bytes of UTF-16 don't
    // end it.
    std::string_view bytes;
    const char* text;
  } files[] = {
      {"UTF-8 without a mark", "plain é", "plain é"},
      {"UTF-8", "\xEF\xBB\xBFmarked", "marked"},
      {"UTF-16, low byte first", "\xFF\xFEh\0\x3D\xD8\0\xDE"sv, "h\U0001F600"},
      {"UTF-16, high byte first", "\xFE\xFF\0h"sv, "h"},
      {"UTF-16 with halves of surrogate pairs", "\xFE\xFF\xDE\0\xD8\x3D\0h\xD8\x3D"sv, "\uFFFD\uFFFDh\uFFFD"},
  };
  const std::string path = InDataFolder("text");
  for (const auto& [encoding, bytes, text] : files) {
    Files::WriteAllText(path, bytes);
    EXPECT_EQ(Files::ReadAllText(path), text) << encoding;
  }
}

TEST(Files, TextsCanBeWrittenInUtf16) {
  const std::string path = InDataFolder("text");
  Files::WriteAllText(path, "é\U0001F600", Files::Encoding::Utf16);
  // After the mark FF FE, é is E9 00 and the emoji is the pair D83D DE00, with the low byte of
  // each unit first.
  EXPECT_EQ(Files::ReadAllBytes(path), (std::vector<uint8_t>{0xFF, 0xFE, 0xE9, 0x00, 0x3D, 0xD8, 0x00, 0xDE}));
}

TEST(Files, LinesEndWithAnyLineBreak) {
  const std::string path = InDataFolder("lines");
  // The \r\n is one break, so just the \n after it adds an empty line.
  Files::WriteAllText(path, "a\r\n\nb\rc");
  EXPECT_EQ(Files::ReadAllLines(path), (std::vector<std::string>{"a", "", "b", "c"}));
}

// ---- files and folders

TEST(Files, WritingCreatesMissingFolders) {
  Files::WriteAllText(InDataFolder("deep/down/file"), "text");
  EXPECT_EQ(Files::ReadAllText(InDataFolder("deep/down/file")), "text");
}

// Returns the names of everything in a folder, hidden files included.
static std::set<std::string> NamesIn(const std::string& folder) {
  std::set<std::string> names;
  for (const auto& entry : std::filesystem::directory_iterator(folder)) names.insert(entry.path().filename());
  return names;
}

TEST(Files, AFailedWriteChangesNothing) {
  Files::WriteAllText(InDataFolder("box/file"), "old");
  Files::MakeFolder(InDataFolder("box/folder"));
  // The first path needs a folder where a file is, and the second names an existing folder.
  for (const char* impossible : {"box/file/below", "box/folder"})
    EXPECT_THROW(Files::WriteAllText(InDataFolder(impossible), "new"), std::runtime_error) << impossible;
  EXPECT_EQ(Files::ReadAllText(InDataFolder("box/file")), "old");
  EXPECT_EQ(NamesIn(InDataFolder("box")), (std::set<std::string>{"file", "folder"})) << "a temporary file is left";
}

TEST(Files, SizeIsInBytes) {
  Files::WriteAllText(InDataFolder("file"), "é");
  EXPECT_EQ(Files::Size(InDataFolder("file")), 2);
  EXPECT_EQ(Files::Size(InDataFolder("missing")), -1);
}

TEST(Files, DeletingAMissingFileFails) { EXPECT_FALSE(Files::Delete(InDataFolder("missing"))); }
