#pragma once
#include <string>
#include "engine/interface/RectTransform.h"
#include "tests/World.h"

namespace engine {

// Fixture of the tests of tweens and sequences: a panel to animate, and a record of callbacks.
struct TweenFixture : testing::Test {
  Ref<RectTransform> panel = RectOf(SceneObject::Create("Panel"));
  std::string calls;  // the recorded callbacks, in the order in which they were called

  // Returns a callback that adds this text to `calls`.
  Callback<> Record(const char* text) {
    return Then([this, text] { calls += text; });
  }
};

}  // namespace engine
