/*
 * Places each gate on the main path at a fixed distance before the finish. Enabling the component
 * starts a routine that waits a frame, takes the finish distance from the level, and moves each
 * gate to the nearest steering node there. Gates without such a place are hidden.
 */
#include "game/race/track/GatesBeforeFinish.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/AISteeringNode.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/TrackPiece.h"

using engine::Ref;

REGISTER(GatesBeforeFinish);

static constexpr float apart = 100;  // m

void GatesBeforeFinish::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(gates);
}

void GatesBeforeFinish::AtEnable() { StartRoutine(Place()); }

// Returns null if the active pieces have no node on the main path. Of two equally near nodes, the
// first one found wins.
static Ref<AISteeringNode> NodeAt(const LevelController& level, float way) {
  Ref<AISteeringNode> nearest;
  const auto off = [&](const Ref<AISteeringNode>& node) { return std::abs(node->trackProgressValue - way); };
  for (const auto& piece : level.trackManager->ActiveTrackPieces())
    for (const Ref<AISteeringNode>& node : piece->aiNodes())
      if (!node->isAltPath && (!nearest || off(node) < off(nearest))) nearest = node;
  return nearest;
}

// A frame later: only then the line has its place.
engine::Routine GatesBeforeFinish::Place() {
  co_await engine::NextFrame();
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const Ref<LevelController> level = race ? race->Level() : nullptr;
  for (size_t i = 0; i < gates.size(); ++i) {
    // With a finish at 250 m, the gates aim for 150, 50 and -50 m, so the third is hidden; 0
    // stands for no finish.
    const float way = level && level->HasFinish() ? level->EndNodeDistanceValue() - apart * float(i + 1) : 0;
    const Ref<AISteeringNode> node = way > 0 ? NodeAt(*level, way) : nullptr;
    gates[i]->SetActive(bool(node));
    if (node) gates[i]->Transform()->SetPositionAndRotation(node->Place(), node->object->Transform()->Rotation());
  }
}
