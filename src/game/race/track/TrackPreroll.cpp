#include "game/race/track/TrackPreroll.h"
#include "core/QuonLog.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/GenericEventNode.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref;

namespace KovraEngine {

REGISTER(TrackPreroll);

void TrackPreroll::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(snapAnchor);
}

// Reports and removes event nodes other than respawn positions, since the road behind the start must not trigger events.
void TrackPreroll::AtCreation() {
  for (const Ref<GenericEventNode>& node : object->All<GenericEventNode>(engine::Scope::Descendants)) {
    if (node->nodeType == NODE_TYPE::playerRespawn) continue;
    // This text is fixed, including its misspelt words.
    QuonLog::LogError("### detroying GenericEventNode on " + object->name +
        ". Preroll Trackpiece should not contains any event nodes other than player repsawns.");
    node->object->Destroy();
  }
}

void TrackPreroll::EachFrame() {
  constexpr float distancePastStart = 5;  // m
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!player || !race || race->EngineState() != ENGINESTATE::running) return;

  const engine::Vector3 respawnPosition = snapAnchor->Position() + engine::Vector3Forward * distancePastStart;
  if (engine::PositionOf(*player).z >= respawnPosition.z) return;
  QuonLog::Log("### TrackPreroll auto respawn", QuonLog::Importance::Development);
  player->UpdateRespawnLocation(respawnPosition);
  player->Respawn({.enableCameraSequence = true});
}

}  // namespace KovraEngine
