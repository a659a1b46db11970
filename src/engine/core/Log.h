#pragma once
#include <functional>
#include <string>
#include "engine/core/Object.h"

namespace engine {

enum class LogLevel { Info, Warning, Error };
const char* LogPrefix(LogLevel level);  // "", "warning: " or "error: "

// Writes "warning: Garage/Door (Hinge): text" to standard error; the path names the object, if one is given.
void Log(LogLevel level, const std::string& text, const Object* about = nullptr);
inline void LogInfo(const std::string& text, const Object* about = nullptr) { Log(LogLevel::Info, text, about); }
inline void LogWarning(const std::string& text, const Object* about = nullptr) { Log(LogLevel::Warning, text, about); }
inline void LogError(const std::string& text, const Object* about = nullptr) { Log(LogLevel::Error, text, about); }

// Logs the current exception with the object's path. To be called within catch (...).
void ReportException(const Object* source) noexcept;

// Receives the log lines of all threads while it exists. The handler runs on the thread that logs. The latest listener is called
// first.
class LogListener {
 public:
  enum Mode { Consumes, OnlyListens };  // Consumes: earlier listeners and standard error don't get the lines
  // line: the object's path and the text, without the level
  using Handler = std::function<void(LogLevel level, const std::string& line)>;
  explicit LogListener(Handler handler, Mode mode = Consumes);
  LogListener(const LogListener&) = delete;
  LogListener& operator=(const LogListener&) = delete;
  ~LogListener();

 private:
  friend void Log(LogLevel level, const std::string& text, const Object* about);
  Handler handler;
  Mode mode;
};

}  // namespace engine
