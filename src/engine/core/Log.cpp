#include "engine/core/Log.h"
#include <mutex>
#include <ranges>
#include "engine/core/LiveInstances.h"
#include "engine/core/Scene.h"

namespace engine {

static std::recursive_mutex logMutex;  // worker threads log, too; recursive, since listeners may log

// Returns "Garage/Door (Hinge): " for a component, and "Garage/Door: " for a scene object. The text is empty for other objects.
static std::string PathPrefix(const Object* about) {
  if (auto* component = dynamic_cast<const Component*>(about))
    return component->object->Path() + " (" + ClassName(typeid(*component)) + "): ";
  if (auto* object = dynamic_cast<const SceneObject*>(about)) return object->Path() + ": ";
  return "";
}

static bool IsDestroyed(const LogListener* listener) {
  const auto& existing = LiveInstances<LogListener>();
  return std::ranges::find(existing, listener) == existing.end();
}

void Log(LogLevel level, const std::string& text, const Object* about) {
  const std::string line = PathPrefix(about) + text;
  std::lock_guard lock(logMutex);
  // Handlers may destroy listeners, even their own. So the loop uses copies of the list and of each listener's members.
  const std::vector<LogListener*> listeners = LiveInstances<LogListener>();
  for (const LogListener* listener : std::views::reverse(listeners)) {
    if (IsDestroyed(listener)) continue;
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

void ReportException(const Object* about) noexcept {
  try {
    throw;
  } catch (const std::exception& e) {
    LogError(e.what(), about);
  } catch (...) {
    LogError("unknown exception", about);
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
