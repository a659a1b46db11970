#pragma once
#include <functional>
#include <string>
#include <vector>
#include "engine/core/Scene.h"

class particlePause;
namespace engine {
class TimeControlled;
}

// An effect of the demo `effects`, in the scene. It either plays by itself, or is controlled like the effects of cinematics.
struct ShownEffect {
  engine::Ref<engine::SceneObject> root;

  // ---- an effect that plays by itself
  std::function<void()> play;        // plays it from the beginning
  engine::Ref<particlePause> pause;  // freezes its particles

  // ---- an effect along a curved path, which shows its state at the time that the demo sets
  engine::TimeControlled* control = nullptr;  // part of root
  bool IsAlongPath() const { return control; }
};

inline constexpr const char* explosionName = "Explosion";  // the only effect that can't be shown along a path
std::vector<std::string> ShownEffectNames();

enum class EffectPath { IfNeeded, IfPossible };  // when to show an effect along a path
ShownEffect ShowEffect(const std::string& name, EffectPath path);
