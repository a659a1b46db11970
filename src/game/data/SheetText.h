#pragma once
#include <string>
#include <string_view>
#include <vector>

// Parses a worksheet as sent by the spreadsheet service: JSON, possibly inside a script call, with an entry for each non-empty
// cell. Returns the rows below the header, each with the first `columns` columns. Skips rows without a cell in column A, and rows
// and columns that begin with "//". Throws std::invalid_argument if the text isn't a worksheet, or has fewer columns.
std::vector<std::vector<std::string>> ReadSheetText(std::string_view text, size_t columns);
