#pragma once
#include <string>
#include <string_view>

// Texts in UTF-8. Letter case of Latin, Greek and Cyrillic, whatever the locale.
namespace engine {

std::string ToLower(std::string_view text);
std::string ToUpper(std::string_view text);
std::string UpperFirst(std::string_view text);  // its first letter only
bool EqualIgnoringCase(std::string_view a, std::string_view b);
int CountCharacters(std::string_view text);  // code points

// Takes the first code point off the text; 0xFFFD for what isn't one. Of an empty text: 0.
char32_t TakeCharacter(std::string_view& text);
void AppendCharacter(std::string& text, char32_t character);

// Numbers of any type, whatever the locale.
template <class T> bool ReadNumber(std::string_view text, T& number);  // false, and as it was, unless the whole text is one
template <class T> void AppendNumber(std::string& text, T number);     // the shortest text that reads back the same

}  // namespace engine
