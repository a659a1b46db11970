/*
 * Picks a row's text in the current language, cuts it into parts or items or fills its
 * placeholders, and determines which language is current. The text comes from GetCopy; methods
 * without a language to go by ask Language() on each call, so a new choice takes effect without
 * touching the rows. Language() prefers the number kept in Storage, then the system's language,
 * then English. Russian texts carry a blank at the end, which PartsOf restores after trimming and
 * TrimBefore removes again where punctuation follows.
 */
#include "game/data/DCopy.h"
#include <optional>
#include "core/extensions/TextExtensions.h"
#include "engine/core/Split.h"
#include "engine/core/Text.h"
#include "engine/device/Language.h"
#include "game/data/sheets/common/Languages.h"
#include "game/profile/Storage.h"
#include "toolkit/widgets/TranslationElement.h"

using engine::Split;
using Norv::Extensions::Trim;
using L = DCopy::eLanguage;

static constexpr char languageKey[] = "language_key";

// ---- texts of a row

// The members with the texts, in the order of eLanguage.
static constexpr std::string DCopy::*texts[] = {&DCopy::en, &DCopy::es, &DCopy::zh, &DCopy::ja, &DCopy::ko, &DCopy::fr, &DCopy::de,
    &DCopy::it, &DCopy::pt, &DCopy::ru, &DCopy::zt};

// Splits a text at "|". In Russian, all parts end in a blank, even empty ones: see the header.
static constexpr std::string_view emptyRussianPart = " ";
static std::vector<std::string> PartsOf(const std::string& text, L language) {
  std::vector<std::string> parts = Split(text, '|');
  if (parts.size() == 1) return {text, ""};  // a text without "|" isn't trimmed
  // Trimming also removes the blank that GetCopy has appended to a Russian text, so each part gets
  // exactly one back: "a | b " gives "a " and "b ".
  for (std::string& part : parts) part = Trim(part) + (language == L::ru ? " " : "");
  return parts;
}

std::string DCopy::GetCopy(eLanguage language) const {
  // None is -1, which becomes a huge size_t, so one comparison rejects both ends of the
  // enumeration. None and LENGTH get the English text.
  const bool isLanguage = size_t(language) < std::size(texts);
  const std::string& text = isLanguage ? this->*texts[size_t(language)] : en;
  return language == L::ru && !text.empty() ? text + ' ' : text;
}

void DCopy::SetCopy(const DCopy& item) {
  id = item.id;
  for (const auto text : texts) this->*text = item.*text;
}

std::vector<std::string> DCopy::Split() const { return PartsOf(copy(), Language()); }

std::string DCopy::GetCopySplit(int index, bool forceEnglish) const {
  const L language = forceEnglish ? L::en : Language();
  const std::vector<std::string> parts = PartsOf(GetCopy(language), language);
  // A negative index also becomes a huge size_t and counts as missing. An empty Russian part is a
  // single blank, which callers testing for "" would take for a text.
  const bool isMissing = size_t(index) >= parts.size() || parts[index] == emptyRussianPart;
  return isMissing ? "" : parts[index];
}

std::string DCopy::Item(int idx) const {
  const std::string text = copy();
  // The unqualified name would find the member function, which takes no arguments.
  const std::vector<std::string> items = ::Split(text, ',');
  if (size_t(idx) >= items.size()) return text;
  return Language() == L::ru ? items[idx] + ' ' : Trim(items[idx]);  // Russian items aren't trimmed
}

std::vector<std::string> DCopy::ToArray() const {
  std::vector<std::string> items = ::Split(copy(), ',');
  for (std::string& item : items) item = Trim(item);
  return items;
}

// Returns true if the text begins with a word, a bracket or a placeholder, which need a blank before them.
static bool NeedsBlankBefore(std::string_view text) {
  if (text.empty()) return false;
  const uint8_t first = uint8_t(text[0]);
  const bool isWord = std::isalnum(first) || first >= 0x80;  // letters outside of ASCII begin with such a byte
  return isWord || first == '{' || first == '(';
}

// Removes blanks at the end of a value, such as a Russian text, if punctuation or nothing follows.
static std::string_view TrimBefore(std::string_view value, std::string_view rest) {
  while (!NeedsBlankBefore(rest) && value.ends_with(' ')) value.remove_suffix(1);
  return value;
}

// Returns the number of the placeholder with which the text begins: 0 for "{0}". Returns nullopt if it isn't valid.
static std::optional<size_t> ReadPlaceholder(std::string_view text) {
  int number = 0;
  const size_t end = text.find('}');
  // For "{12} km", end is 3, and the number is read from the 2 characters after the bracket.
  const bool isValid = end != text.npos && engine::ReadNumber(text.substr(1, end - 1), number) && number >= 0;
  return isValid ? std::optional(size_t(number)) : std::nullopt;
}

// Moves through the copy once, so placeholders within inserted values aren't replaced. With "3 "
// and "5 ", "{0} of {1}" becomes "3 of 5": a blank follows the first value and nothing follows the
// second, so both lose their own.
std::string DCopy::GetListVars(const std::string& copy, const std::vector<std::string>& values) {
  if (values.empty()) return copy;
  std::string filled;
  std::string_view rest = copy;
  while (true) {
    const size_t placeholder = rest.find('{');
    filled += rest.substr(0, placeholder);
    if (placeholder == rest.npos) return filled;
    rest.remove_prefix(placeholder);
    const std::optional<size_t> number = ReadPlaceholder(rest);
    if (!number || *number >= values.size())
      throw std::invalid_argument(
          "\"" + copy + "\" has a placeholder that matches none of the " + std::to_string(values.size()) + " values");
    // The placeholder must be gone before TrimBefore looks at the text that follows it.
    rest.remove_prefix(rest.find('}') + 1);
    filled += TrimBefore(values[*number], rest);
  }
}

const DCopy& DCopy::Empty() {
  // Created at the first call and shared by all callers, who get a reference because rows can't be
  // copied.
  static const DCopy empty;
  return empty;
}

// ---- the language of the game

DCopy::eLanguage DCopy::Language() {
  const auto chosen = eLanguage(Storage::Get(languageKey, int(L::None)));
  if (chosen != L::None) return chosen;
  const L system = GetSystemLanguage();
  return system == L::None ? L::en : system;
}

DCopy::eLanguage DCopy::GetSystemLanguage() {
  const std::string system = engine::SystemLanguage();
  // Chinese needs the region to tell simplified from traditional, so these names are compared
  // whole, before the region is cut off.
  for (auto [name, language] : {std::pair("zh_CN", L::zh), {"zh_SG", L::zh}, {"zh_TW", L::zt}, {"zh_HK", L::zt}, {"zh_MO", L::zt}})
    if (system == name) return language;
  // "pt_BR" gives "pt". Without an underscore, find returns npos and the whole name remains.
  const std::string code = system.substr(0, system.find('_'));
  for (L language : {L::es, L::ja, L::ko, L::fr, L::de, L::it, L::pt, L::ru})
    if (code == engine::EnumNames<L>::Of(language)) return language;
  return L::None;
}

void DCopy::SetLanguage(eLanguage language) {
  // Stored first, so that whatever asks Language() during the refresh already gets the new choice.
  Storage::Set(languageKey, int(language));
  RefreshTranslationElements();
}

void DCopy::RefreshTranslationElements() { TranslationElement::ApplyLanguage(); }

bool DCopy::IsCJK(eLanguage language) { return language == L::ja || language == L::ko || language == L::zh || language == L::zt; }

std::string DCopy::GetLanguageName(eLanguage language) { return GetLanguageName(std::string(engine::EnumNames<L>::Of(language))); }
std::string DCopy::GetLanguageName(const std::string& language) {
  // The sheet's rows are looked up by language code, such as "de".
  Row<Data_CommonTypes::Languages> row = Data_Common::Languages().Item(language);
  return row ? row->languageName : language;
}

std::string DCopy::GetLanguageNameEnglish(eLanguage language) {
  // In the order of eLanguage
  static constexpr const char* names[] = {"English", "Spanish", "Chinese (Simplified)", "Japanese", "Korean", "French", "German",
      "Italian", "Portuguese", "Russian", "Chinese (Traditional)"};
  // For None, the cast gives a huge index, so the result is "".
  return size_t(language) < std::size(names) ? names[int(language)] : "";
}
std::string DCopy::GetLanguageNameEnglish(const std::string& language) {
  if (auto known = engine::EnumNames<L>::Find(language)) return GetLanguageNameEnglish(*known);
  throw std::invalid_argument("unknown language: " + language);
}

std::vector<std::string> DCopy::GetLanguagesArray() {
  std::vector<std::string> lines;
  // Relies on the languages being numbered from 0 without gaps, with LENGTH after the last one.
  for (int i = 0; i < int(L::LENGTH); ++i) {
    const std::string code(engine::EnumNames<L>::Of(L(i)));
    lines.push_back(GetLanguageNameEnglish(L(i)) + " - [" + GetLanguageName(code) + "] - [" + code + "]");
  }
  return lines;
}

// From the last language, zt, this goes on to en: (10 + 1) % 11 is 0.
void DCopy::DEBUG_CycleLanguages() { SetLanguage(L((int(Language()) + 1) % int(L::LENGTH))); }
