#pragma once
// What the program does with the data sheets, once they are read. main.cpp calls these functions; each part of this list is the
// source file with that name. folder: src/game/data/sheets
#include <filesystem>
#include <map>
#include <string>
#include <vector>
#include "game/data/generator/Sheets.h"

// ---- Languages.cpp

// Fills the columns of all languages, and checks the translations.
void Translate(std::vector<Document>& documents, const std::filesystem::path& folder);
// Call it after an English text was reworded without changing its meaning: marks its translations as up to date. sheetName: such as
// "ui/Copy"
void KeepTranslations(const std::vector<Document>& documents, const std::filesystem::path& folder, const std::string& sheetName,
    const std::string& accessor);

// ---- Ids.cpp

// Checks the cells that contain ids as text: see ids.txt.
void CheckIds(const std::vector<Document>& documents, const std::filesystem::path& folder);

// ---- Values.cpp

// Checks numbers and enumerations. src: the folder with the source code, in which the enumerations are declared
void CheckValues(const std::vector<Document>& documents, const std::filesystem::path& src);

// ---- Code.cpp

// Returns the C++ files for the sheets, by their path below the folder for generated code. Reports errors that it finds on the way.
std::map<std::filesystem::path, std::string> GenerateCode(const std::vector<Document>& documents);

// ---- Economy.cpp

// Returns the text with which a server changes these sheets without a new build: see game/data/EconomyText.h. sheetNames: such as
// "common/SlotCases"
std::string EconomyText(const std::vector<Document>& documents, const std::vector<std::string>& sheetNames);

// ---- ShowRow.cpp

// Prints which cell of a row belongs to which column, as a help for editing it. sheetName: such as "cars/wing"
void ShowRow(const std::vector<Document>& documents, const std::string& sheetName, const std::string& id);
