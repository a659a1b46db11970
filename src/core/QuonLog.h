#pragma once
#include <string>
#include "engine/core/EnumNames.h"
#include "engine/core/Log.h"
#include "engine/core/Static.h"

// The game's log. SetPriorityMode chooses how much is written: messages of the chosen importance, and of those before it in the
// enumeration. In the mode Development, for example, these are the messages of Always and Development.
class QuonLog {
 public:
  ENUM_IN_CLASS(Importance, None = -1, Always, Development, Beta, EditorOnly)  // None: only for SetPriorityMode, writes nothing

  static void SetPriorityMode(Importance mode) { priorityMode = mode; }
  static void Log(const std::string& message, Importance importance = Importance::Always) {
    if (IsLogValid(importance)) engine::LogInfo(message);
  }
  static void LogWarning(const std::string& message, Importance importance = Importance::Always) {
    if (IsLogValid(importance)) engine::LogWarning(message);
  }
  static void LogError(const std::string& message, Importance importance = Importance::Always) {
    if (IsLogValid(importance)) engine::LogError(message);
  }

 private:
  static bool IsLogValid(Importance importance) { return importance <= priorityMode.value; }
  static engine::Static<Importance> priorityMode;
};
