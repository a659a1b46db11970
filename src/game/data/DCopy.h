#pragma once
#include "core/QuonLog.h"
#include "game/data/DData.h"

// A row with a text in each of the game's languages; base of everything that has a name. Also knows which language the
// game speaks. A text can hold parts with "|" between them, a list with "," between, and places for values: "{0} of {1}".
class DCopy : public DData {
 public:
  ENUM_IN_CLASS(eLanguage, None = -1, en, es, zh, ja, ko, fr, de, it, pt, ru, zt, LENGTH)

  std::string en, es, zh, ja, ko, fr, de, it, pt, ru, zt;  // zh: simplified, zt: traditional Chinese

  std::string GetCopy(eLanguage language) const;  // never another language instead of a missing text
  std::string copy() const { return GetCopy(Language()); }
  std::string Name() const { return copy(); }
  void SetCopy(const DCopy& item);  // takes over id and texts

  std::vector<std::string> Split() const;                        // the "|" parts; of a text without "|": it and ""
  std::string GetCopySplit(int index, bool forceEnglish) const;  // "" for what is missing
  std::string NameSplit() const { return GetCopySplit(0, false); }
  std::string DescriptionSplit() const { return GetCopySplit(1, false); }
  std::string InGameDisplaySplit() const { return GetCopySplit(2, false); }

  std::string Item(int idx) const;  // of the "," list; the whole text past its end
  std::vector<std::string> ToArray() const;

  // With values in the text's places. A text that has places for more is a std::invalid_argument; without any value the
  // text stays as it is.
  template <class... V> std::string Vars(const V&... values) const { return GetVars(copy(), values...); }
  std::string ListVars(const std::vector<std::string>& values) const { return GetListVars(copy(), values); }
  template <class... V> static std::string GetVars(const std::string& copy, const V&... values) {
    return GetListVars(copy, {StringCollider::SuperString::Format(values)...});
  }
  static std::string GetListVars(const std::string& copy, const std::vector<std::string>& values);

  static eLanguage Language();                  // that the player or the system chose
  static void SetLanguage(eLanguage language);  // all texts on the screen change at once
  static eLanguage GetSystemLanguage();         // None, and English from then on, when the game doesn't speak it
  static bool IsLanguageCJK() { return IsCJK(Language()); }
  static bool IsSystemLanguageCJK() { return IsCJK(GetSystemLanguage()); }
  static std::string GetLanguageName(eLanguage language);           // in that language
  static std::string GetLanguageName(const std::string& language);  // by code
  static std::string GetLanguageNameEnglish(eLanguage language);
  static std::string GetLanguageNameEnglish(const std::string& language);
  static std::vector<std::string> GetLanguagesArray();  // "German - [Deutsch] - [de]", for developers
  static void DEBUG_CycleLanguages();

  static const DCopy& Empty();

 private:
  static bool IsCJK(eLanguage language);
  static void RefreshTranslationElements();
};
