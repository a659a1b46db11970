#pragma once
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <algorithm>
#include <chrono>
#include <cmath>
#include <string>
#include <string_view>
#include <thread>
#include <typeinfo>
#include <utility>
#include <vector>
#include "engine/core/Core.h"

// Lets GoogleTest print enumerators by name, if their type was declared with ENUM.
template <class E>
requires requires { ListNames(E{}); }
void PrintTo(const E& value, std::ostream* stream) {
  const std::string_view name = engine::EnumNames<E>::Of(value);
  *stream << (name.empty() ? std::to_string(int(value)) : std::string(name));
}
namespace engine {
using ::PrintTo;  // so that it is also found for enumerations of the engine
}

// Helpers for tests that run frames. In a test, time only passes while frames run. main.cpp resets everything before each test.
namespace world {

inline constexpr double frameTime = .02;  // s

inline void Frames(int count = 1, double elapsed = frameTime) {
  for (int frame = 0; frame < count; ++frame) engine::RunFrame(elapsed);
}
// Runs frames for this game time.
inline void Play(double seconds) { Frames(int(std::lround(seconds / frameTime))); }

// Creates an object with this component, and returns the component.
template <class T> engine::Ref<T> Make(std::string name = engine::ClassName(typeid(T))) {
  return engine::SceneObject::Create(std::move(name))->Add<T>();
}

// Runs frames until the routine has ended. Returns false if it takes more than this many seconds of game time.
inline bool Finish(engine::Routine routine, double seconds = 60) {
  struct Host : engine::Component {};
  engine::Ref<Host> host = Make<Host>();
  engine::Ref<engine::RunningRoutine> run = host->StartRoutine(std::move(routine));
  for (double time = 0; run && time < seconds; time += frameTime) Frames();
  const bool hasEnded = !run;
  host->object->Destroy();
  return hasEnded;
}

// Runs frames until the condition holds, such as the answer of a server or the result of another thread. Returns false if that
// takes more than this many real seconds.
template <class F> [[nodiscard]] bool Await(F condition, double seconds = 20) {
  const auto deadline = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
  while (!condition()) {
    if (std::chrono::steady_clock::now() > deadline) return false;
    Frames();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  return true;
}

// Collects the lines of the log, such as "error: text", and withholds them from the terminal.
class CapturedLog {
 public:
  std::vector<std::string> lines;

  bool Has(std::string_view part) const {
    return std::ranges::any_of(lines, [&](auto& line) { return line.find(part) != line.npos; });
  }

  // Returns the errors of callbacks that threw an exception, which name an object: "error: Garage/Door (Hinge): message".
  // pathPart: only errors of objects whose path contains this text
  std::string CallbackErrors(std::string_view pathPart = "") const {
    std::string errors;
    for (const std::string& line : lines) {
      const size_t pathEnd = line.find(" (");
      const size_t classEnd = line.find("): ");
      const bool namesObject = classEnd != line.npos && pathEnd < classEnd;
      if (!line.starts_with("error: ") || !namesObject) continue;
      const std::string path = line.substr(0, pathEnd);
      if (path.find(pathPart) != path.npos) errors += line + "\n";
    }
    return errors;
  }

 private:
  engine::LogListener listener{
      [this](engine::LogLevel level, const std::string& text) { lines.push_back(engine::LogPrefix(level) + text); }};
};

}  // namespace world
