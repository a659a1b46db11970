#pragma once
#include <string>
#include <string_view>
#include <vector>

// Reads a worksheet as the spreadsheet service sends it: JSON, perhaps inside a script call, with an entry for each cell that
// isn't empty. Gives the rows below the header, each with the first `columns` columns. Rows without a cell in column A, and
// rows and columns that begin with "//" there, are left out. What can't be a worksheet is a std::invalid_argument.
std::vector<std::vector<std::string>> ReadSheetText(std::string_view text, size_t columns);
