#pragma once
#include <string>
#include "engine/core/EnumNames.h"
#include "engine/core/Log.h"
#include "engine/core/Static.h"

// The game's log. The importance of messages decreases from Always to EditorOnly; those below the priority mode are left out. In
// the mode Development, for example, only messages of Always and Development are written.
class QuonLog {
 public:
  ENUM_IN_CLASS(Importance, None = -1, Always, Development, Beta, EditorOnly)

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
  static bool IsLogValid(Importance importance) { return priorityMode.value >= importance; }
  static engine::Static<Importance> priorityMode;
};
