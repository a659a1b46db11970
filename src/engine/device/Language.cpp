#include "engine/device/Language.h"
#include <cstdlib>

namespace engine {

std::string SystemLanguage() {
  for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
    const char* value = std::getenv(variable);
    if (!value || !*value) continue;
    const std::string locale = value;  // "zh_TW.UTF-8"
    const bool isNeutral = locale == "C" || locale.starts_with("C.") || locale == "POSIX";
    return isNeutral ? "" : locale.substr(0, locale.find_first_of(".@"));
  }
  return "";
}

}  // namespace engine
