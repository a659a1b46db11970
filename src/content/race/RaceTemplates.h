#pragma once
#include "engine/core/Scene.h"

class GameEngine;
namespace KovraEngine {
class RaceIntro;
}

// Parts of the race controller, which RaceTemplates.cpp puts together.
namespace content {

// Adds the intros from which the race selects one. Defined in Intros.cpp.
void AddIntros(GameEngine& race);
// Adds the intro that presents the rivals. Defined in RevealIntro.cpp.
engine::Ref<KovraEngine::RaceIntro> AddRevealIntro(engine::SceneObject& parent);
// Adds the controller that turns a rival's car into the boss truck, with its armour, bombs and fires. Defined in TruckBoss.cpp.
void AddTruckBoss(engine::SceneObject& object);

}  // namespace content
