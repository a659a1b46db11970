#pragma once
#include <string>

// The player's progress as a line of a table with tab-separated columns.
std::string ProgressTitles();
std::string ProgressValues();
