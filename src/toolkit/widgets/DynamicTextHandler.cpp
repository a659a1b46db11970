#include "toolkit/widgets/DynamicTextHandler.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Text.h"

using namespace engine;

REGISTER(DynamicTextHandler);

void DynamicTextHandler::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(richText);
  FIELD(plainText);
}

void DynamicTextHandler::AtCreation() {
  plainText->SetTags(false);  // a player's name may contain "<b>"
  if (Text().empty()) {       // hides both labels until SetText is called
    richText->SetEnabled(false);
    plainText->SetEnabled(false);
  }
}

void DynamicTextHandler::SetText(const std::string& value) {
  const bool isRich = richText->HasAllCharacters(value);
  richText->SetEnabled(isRich);
  plainText->SetEnabled(!isRich);
  if (!isRich) plainText->object->SetActive(true);  // templates may switch it off, since it is rarely needed
  Shown()->SetText(value);
}

// Removes unsupported characters at both ends only, despite its name.
std::string DynamicTextHandler::FilterMissingCharacterAndSurrogate(const std::string& text) const {
  std::string filtered;
  size_t end = 0;  // end of the last supported character
  std::string_view rest = text;
  while (!rest.empty()) {
    const char32_t c = TakeCharacter(rest);
    std::string character;
    AppendCharacter(character, c);
    const bool isSurrogate = c > 0xFFFF;  // in UTF-16, such a character consists of two surrogates
    const bool isShown = !isSurrogate && plainText->HasAllCharacters(character);
    if (isShown || !filtered.empty()) filtered += character;
    if (isShown) end = filtered.size();
  }
  return filtered.substr(0, end);
}
