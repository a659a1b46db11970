#pragma once
#include <functional>
#include <string>
#include "engine/core/Object.h"

namespace engine {

enum class LogLevel { Info, Warning, Error };

// Written to standard error as "warning: Garage/Door (Hinge): text"; the object, if given, is named by its path.
void Log(LogLevel level, const std::string& text, const Object* about = nullptr);
inline void LogInfo(const std::string& text, const Object* about = nullptr) { Log(LogLevel::Info, text, about); }
inline void LogWarning(const std::string& text, const Object* about = nullptr) { Log(LogLevel::Warning, text, about); }
inline void LogError(const std::string& text, const Object* about = nullptr) { Log(LogLevel::Error, text, about); }

// Hears every line in place of standard error, for as long as it lives: for tests.
class LogListener {
 public:
  explicit LogListener(std::function<void(LogLevel, const std::string&)> listener);
  LogListener(const LogListener&) = delete;
  LogListener& operator=(const LogListener&) = delete;
  ~LogListener();

 private:
  std::function<void(LogLevel, const std::string&)> outer;
};

}  // namespace engine
