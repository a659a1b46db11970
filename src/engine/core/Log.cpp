#include "engine/core/Log.h"
#include <mutex>
#include "engine/core/LiveInstances.h"
#include "engine/core/Scene.h"

namespace engine {

static std::recursive_mutex logMutex;  // worker threads log, too; recursive, since listeners may log

static std::string PathOf(const Object* about) {
  if (auto* component = dynamic_cast<const Component*>(about))
    return component->object->Path() + " (" + ClassName(typeid(*component)) + "): ";
  if (auto* object = dynamic_cast<const SceneObject*>(about)) return object->Path() + ": ";
  return "";
}

void Log(LogLevel level, const std::string& text, const Object* about) {
  const std::string line = PathOf(about) + text;
  std::lock_guard lock(logMutex);
  const std::vector<LogListener*> listeners = LiveInstances<LogListener>();  // a copy, since handlers may destroy listeners
  for (size_t i = listeners.size(); i-- > 0;) {                              // the latest first
    LogListener* const listener = listeners[i];
    const auto& remaining = LiveInstances<LogListener>();
    if (std::ranges::find(remaining, listener) == remaining.end()) continue;
    // Copies both members, since the handler may destroy its own listener.
    const LogListener::Mode mode = listener->mode;
    const LogListener::Handler handler = listener->handler;
    handler(level, line);
    if (mode == LogListener::Consumes) return;
  }
  std::fprintf(stderr, "%s%s\n", LogPrefix(level), line.c_str());
}

const char* LogPrefix(LogLevel level) {
  static constexpr const char* prefixes[] = {"", "warning: ", "error: "};
  return prefixes[int(level)];
}

void ReportException(const Object* source) noexcept {
  try {
    throw;
  } catch (const std::exception& e) {
    LogError(e.what(), source);
  } catch (...) {
    LogError("unknown exception", source);
  }
}

LogListener::LogListener(Handler handler, Mode mode) : handler(std::move(handler)), mode(mode) {
  std::lock_guard lock(logMutex);
  LiveInstances<LogListener>().push_back(this);
}

LogListener::~LogListener() {
  std::lock_guard lock(logMutex);
  std::erase(LiveInstances<LogListener>(), this);
}

}  // namespace engine
