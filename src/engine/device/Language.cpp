#include "engine/device/Language.h"
#include <cstdlib>

namespace engine {

std::string SystemLanguage() {
  for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
    const char* value = std::getenv(variable);
    if (!value || !*value) continue;
    const std::string locale = value;  // "zh_TW.UTF-8"
    return locale.starts_with("C.") || locale == "C" || locale == "POSIX" ? "" : locale.substr(0, locale.find_first_of(".@"));
  }
  return "";
}

}  // namespace engine
