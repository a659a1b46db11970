#pragma once
#include "engine/core/Scene.h"

class GameEngine;
namespace KovraEngine {
class RaceIntro;
}

namespace content {

// Adds the intros from which a race selects one.
void AddIntros(GameEngine& race);

// Adds one of these intros, which presents the rivals. It is in RevealIntro.cpp.
engine::Ref<KovraEngine::RaceIntro> AddRevealIntro(engine::SceneObject& parent);

}  // namespace content
