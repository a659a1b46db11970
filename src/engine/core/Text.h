#pragma once
#include <string>
#include <string_view>

// Functions for texts in UTF-8. They know upper and lower case of Latin, Greek and Cyrillic letters, whatever the locale.
namespace engine {

std::string ToLower(std::string_view text);
std::string ToUpper(std::string_view text);
std::string UpperFirst(std::string_view text);  // makes the first letter a capital, and keeps the others
bool EqualIgnoringCase(std::string_view a, std::string_view b);
int CountCharacters(std::string_view text);  // code points

// Removes the first code point from the text and returns it: 0xFFFD if it is invalid, 0 if the text is empty.
char32_t TakeCharacter(std::string_view& text);
void AppendCharacter(std::string& text, char32_t character);

// Returns the file name in a path: the part after the last slash.
inline std::string BaseName(std::string_view path) { return std::string(path.substr(path.rfind('/') + 1)); }

// Numbers of any type, whatever the locale.
template <class T> bool ReadNumber(std::string_view text, T& number);  // false, without a change, unless the whole text is a number
template <class T> void AppendNumber(std::string& text, T number);     // the shortest text that reads back the same

}  // namespace engine
