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

// Puts players back who roll onto the road behind the start: see EachFrame.

// Reports and removes event nodes other than respawn positions, since the road behind the start must not trigger events.
void TrackPreroll::AtCreation() {
  for (Ref<GenericEventNode> node : object->All<GenericEventNode>(engine::Scope::Descendants)) {
    if (node->nodeType == NODE_TYPE::playerRespawn) continue;
    QuonLog::LogError("### detroying GenericEventNode on " + object->name +
        ". Preroll Trackpiece should not contains any event nodes other than player repsawns.");
    node->object->Destroy();
  }
}

void TrackPreroll::EachFrame() {
  Ref<DriftCar> player = GameEngine::PlayerCar();
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!player || !race || race->EngineState() != ENGINESTATE::running) return;
  constexpr float margin = 5;  // m past the start; players who are further back are put there
  const engine::Vector3 start = snapAnchor->Position();
  if (player->object->Transform()->Position().z >= start.z + margin) return;
  QuonLog::Log("### TrackPreroll auto respawn", QuonLog::Importance::Development);
  player->UpdateRespawnLocation(start + engine::Vector3Forward * margin);
  player->Respawn({.enableCameraSequence = true});
}

}  // namespace KovraEngine
