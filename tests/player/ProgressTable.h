#pragma once
#include <string>

// The player's progress as a line of a table, whose columns are separated by tabs.
std::string ProgressTitles();
std::string ProgressValues();
