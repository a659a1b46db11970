#include "engine/core/Log.h"
#include <mutex>
#include "engine/core/Living.h"
#include "engine/core/Scene.h"

namespace engine {

static std::recursive_mutex logMutex;  // worker threads log, too; recursive, since listeners may log

void Log(LogLevel level, const std::string& text, const Object* about) {
  std::string line = text;
  if (auto* part = dynamic_cast<const Component*>(about))
    line = part->object->Path() + " (" + ClassName(typeid(*part)) + "): " + text;
  else if (auto* object = dynamic_cast<const SceneObject*>(about)) line = object->Path() + ": " + text;
  std::lock_guard lock(logMutex);
  auto& listeners = Living<LogListener>();
  for (size_t i = listeners.size(); i-- > 0;) {
    listeners[i]->hear(level, line);
    if (listeners[i]->way == LogListener::Takes) return;
  }
  static constexpr const char* names[] = {"", "warning: ", "error: "};
  std::fprintf(stderr, "%s%s\n", names[int(level)], line.c_str());
}

LogListener::LogListener(Hear hear, Way way) : hear(std::move(hear)), way(way) {
  std::lock_guard lock(logMutex);
  Living<LogListener>().push_back(this);
}
LogListener::~LogListener() {
  std::lock_guard lock(logMutex);
  std::erase(Living<LogListener>(), this);
}

}  // namespace engine
