// Checks the data sheets, and generates C++ from them. Called without arguments, it lists its other commands.
#include <fstream>
#include <iostream>
#include <sstream>
#include "game/data/generator/Steps.h"

// ---- writing files

// Returns true if the new text only adds accessors to the old one.
static bool OnlyGainsAccessors(std::string_view oldText, const std::string& newText) {
  std::istringstream lines(newText);
  for (std::string line; std::getline(lines, line);) {
    if (oldText.starts_with(line + "\n")) oldText.remove_prefix(line.size() + 1);
    else if (!line.ends_with("();")) return false;
  }
  return oldText.empty();
}

// Avoids needless compiling: doesn't touch a file that stays the same. A header that only gains accessors for new rows keeps its
// modification time, since everything compiled without them is still valid.
static void Write(const std::filesystem::path& file, const std::string& text) {
  if (!exists(file)) {
    if (file.has_parent_path()) create_directories(file.parent_path());
    std::ofstream(file, std::ios::binary) << text;
    return;
  }
  std::ostringstream oldText;
  oldText << std::ifstream(file, std::ios::binary).rdbuf();
  if (oldText.str() == text) return;
  const auto oldTime = last_write_time(file);
  std::ofstream(file, std::ios::binary) << text;
  if (OnlyGainsAccessors(oldText.str(), text)) last_write_time(file, oldTime);
}

// ---- commands

enum class Command { None, Check, GenerateCode, ShowRow, WriteEconomy, KeepTranslations };

static Command CommandOf(int argumentCount, const std::string& option) {
  if (argumentCount == 2) return Command::Check;
  if (argumentCount == 3 && !option.starts_with("--")) return Command::GenerateCode;
  if (argumentCount == 5 && option == "--row") return Command::ShowRow;
  if (argumentCount > 4 && option == "--economy") return Command::WriteEconomy;
  if (argumentCount == 5 && option == "--reworded") return Command::KeepTranslations;
  return Command::None;
}

int main(int count, char** arguments) {
  const Command command = CommandOf(count, count > 2 ? arguments[2] : "");
  if (command == Command::None) {
    std::cerr << "Usage: sheets FOLDER                                checks the data sheets in this folder\n"
                 "       sheets FOLDER OUTPUT                         also generates C++ from them\n"
                 "       sheets FOLDER --row SHEET ID                 shows a row with its columns\n"
                 "       sheets FOLDER --economy FILE SHEET ...       writes a text with which a server changes these sheets\n"
                 "       sheets FOLDER --reworded SHEET ACCESSOR      keeps the translations of a reworded text\n";
    return 2;
  }

  const std::filesystem::path folder = arguments[1];
  std::vector<Document> documents = ReadSheets(folder);
  if (command == Command::ShowRow) {
    ShowRow(documents, arguments[3], arguments[4]);
    return errorCount > 0;
  }
  if (command == Command::KeepTranslations) {
    KeepTranslations(documents, folder, arguments[3], arguments[4]);
    return errorCount > 0;
  }

  // The other commands check the sheets, and write nothing if there are errors. Generating the code finds some of these.
  Translate(documents, folder);
  const auto code = GenerateCode(documents);
  CheckIds(documents, folder);
  CheckValues(documents, /*src=*/folder / "../../..");  // the sheets are in src/game/data/sheets
  std::string economy;
  if (command == Command::WriteEconomy) economy = EconomyText(documents, {arguments + 4, arguments + count});
  if (errorCount > 0) return 1;

  if (command == Command::WriteEconomy) Write(arguments[3], economy);
  if (command == Command::GenerateCode)
    for (auto& [file, text] : code) Write(arguments[2] / file, text);
  return 0;
}
