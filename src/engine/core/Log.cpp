#include "engine/core/Log.h"
#include <mutex>
#include "engine/core/LiveInstances.h"
#include "engine/core/Scene.h"

namespace engine {

static std::recursive_mutex logMutex;  // worker threads log, too; recursive, since listeners may log

void Log(LogLevel level, const std::string& text, const Object* about) {
  std::string line = text;
  if (auto* component = dynamic_cast<const Component*>(about))
    line = component->object->Path() + " (" + ClassName(typeid(*component)) + "): " + text;
  else if (auto* object = dynamic_cast<const SceneObject*>(about)) line = object->Path() + ": " + text;
  std::lock_guard lock(logMutex);
  auto& listeners = LiveInstances<LogListener>();
  for (size_t i = listeners.size(); i-- > 0;) {
    listeners[i]->handler(level, line);
    if (listeners[i]->mode == LogListener::Consumes) return;
  }
  static constexpr const char* names[] = {"", "warning: ", "error: "};
  std::fprintf(stderr, "%s%s\n", names[int(level)], line.c_str());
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
