#include "engine/core/Log.h"
#include <mutex>
#include "engine/core/Scene.h"

namespace engine {

static std::mutex mutex;                               // worker threads log too
static std::function<void(LogLevel, const std::string&)> listener;

void Log(LogLevel level, const std::string& text, const Object* about) {
  std::string line = text;
  if (auto* part = dynamic_cast<const Component*>(about)) line = part->object->Path() + " (" + ClassName(typeid(*part)) + "): " + text;
  else if (auto* object = dynamic_cast<const SceneObject*>(about)) line = object->Path() + ": " + text;
  std::lock_guard lock(mutex);
  if (listener) return listener(level, line);
  static constexpr const char* names[] = {"", "warning: ", "error: "};
  std::fprintf(stderr, "%s%s\n", names[int(level)], line.c_str());
}

LogListener::LogListener(std::function<void(LogLevel, const std::string&)> to) {
  std::lock_guard lock(mutex);
  outer = std::exchange(listener, std::move(to));
}
LogListener::~LogListener() {
  std::lock_guard lock(mutex);
  listener = std::move(outer);
}

}  // namespace engine
