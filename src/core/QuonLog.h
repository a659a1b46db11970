#pragma once
#include <string>
#include "engine/core/EnumNames.h"
#include "engine/core/Log.h"
#include "engine/core/Static.h"

// Writes messages to the log if they are important enough. Messages that are always written can also go to engine::LogInfo,
// LogWarning and LogError directly.
class QuonLog {
 public:
  ENUM_IN_CLASS(Importance, None = -1, Always, Development, Beta, EditorOnly)  // from the most important to the least

  // Chooses the least important messages that are still written. Importance::None: writes nothing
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
