#pragma once
#include <string>
#include <vector>
#include "core/SuperString.h"
#include "game/data/DData.h"

// A row with a text in each of the game's languages; the base of everything that has a name. Also manages the language of the game.
// A text can have several parts separated by "|" (name|description|…), be a list of items separated by ",", and contain
// placeholders: "{0} of {1}".
//
// In Russian, texts, parts and Item() end in a blank, but the results of ToArray() don't. Trim texts before joining them.
class DCopy : public DData {
 public:
  ENUM_IN_CLASS(eLanguage, None = -1, en, es, zh, ja, ko, fr, de, it, pt, ru, zt, LENGTH)

  std::string en, es, zh, ja, ko, fr, de, it, pt, ru, zt;  // zh: simplified, zt: traditional Chinese

  // ---- the whole text
  std::string GetCopy(eLanguage language) const;  // without falling back to another language
  std::string copy() const { return GetCopy(Language()); }
  std::string Name() const { return copy(); }  // the same as copy(); for rows with several parts, see NameSplit
  void SetCopy(const DCopy& item);             // copies id and texts

  // ---- its parts
  // Splits the text at "|" and trims the parts. Without a "|", returns the unchanged text and "".
  std::vector<std::string> Split() const;
  std::string GetCopySplit(int index, bool forceEnglish = false) const;  // "" if missing
  std::string GetEnglishSplit(int index) const { return GetCopySplit(index, /*forceEnglish=*/true); }
  std::string NameSplit() const { return GetCopySplit(0); }
  std::string DescriptionSplit() const { return GetCopySplit(1); }
  std::string InGameDisplaySplit() const { return GetCopySplit(2); }  // a short text, such as a unit or the label of a button

  // ---- its items
  std::string Item(int idx) const;  // the whole text if idx is out of range
  std::vector<std::string> ToArray() const;

  // ---- its placeholders
  // Replaces the placeholders by the values. Throws std::invalid_argument if there is no value for a placeholder's number. Without
  // any values, the text is returned unchanged.
  template <class... V> std::string Vars(const V&... values) const { return GetVars(copy(), values...); }
  std::string ListVars(const std::vector<std::string>& values) const { return GetListVars(copy(), values); }
  template <class... V> static std::string GetVars(const std::string& copy, const V&... values) {
    return GetListVars(copy, {StringCollider::SuperString::Format(values)...});
  }
  static std::string GetListVars(const std::string& copy, const std::vector<std::string>& values);

  // ---- the language of the game
  static eLanguage Language();                  // the player's choice, or the system's, or else English
  static void SetLanguage(eLanguage language);  // stores the player's choice, and updates all texts on the screen
  static eLanguage GetSystemLanguage();         // None for English, and for a language that the game doesn't support
  // CJK: Chinese, Japanese and Korean, which have fonts of their own.
  static bool IsLanguageCJK() { return IsCJK(Language()); }
  static bool IsSystemLanguageCJK() { return IsCJK(GetSystemLanguage()); }
  static std::string GetLanguageName(eLanguage language);           // the language's own name for itself
  static std::string GetLanguageName(const std::string& language);  // by code; an unknown code is returned itself
  static std::string GetLanguageNameEnglish(eLanguage language);
  static std::string GetLanguageNameEnglish(const std::string& language);  // throws std::invalid_argument for an unknown code

  static const DCopy& Empty();

  // ---- not called by the game yet
  static std::vector<std::string> GetLanguagesArray();  // "German - [Deutsch] - [de]", for developers
  static void DEBUG_CycleLanguages();

 private:
  static bool IsCJK(eLanguage language);
  static void RefreshTranslationElements();
};
