#pragma once
#include <functional>
#include <string>
#include "engine/core/Object.h"

namespace engine {

enum class LogLevel { Info, Warning, Error };
const char* LogPrefix(LogLevel level);  // "", "warning: " or "error: "

// Passes a line to the listeners below, and writes it to standard error unless one of them consumes it. `about` is the object that
// the text is about, if any; the line then begins with its path: "warning: Garage/Door (Hinge): text".
void Log(LogLevel level, const std::string& text, const Object* about = nullptr);
inline void LogInfo(const std::string& text, const Object* about = nullptr) { Log(LogLevel::Info, text, about); }
inline void LogWarning(const std::string& text, const Object* about = nullptr) { Log(LogLevel::Warning, text, about); }
inline void LogError(const std::string& text, const Object* about = nullptr) { Log(LogLevel::Error, text, about); }

// Logs the current exception as an error. To be called within catch (...).
void ReportException(const Object* about) noexcept;

// Receives the log lines of all threads while it exists. The latest listener is called first.
class LogListener {
 public:
  enum Mode { Consumes, OnlyListens };  // Consumes: earlier listeners and standard error don't get the lines
  // Runs on the thread that logs. `line` has the object's path and the text, but not the level.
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
