/*
 * Holds the values that a scene supplies to its race, names them for the declaration system and
 * finds the road surface that belongs to a physics material. The end sequences live in one object
 * for the whole life of the settings; only its contents change. Surface entries, whether declared
 * or added in code, share one list, in which position decides between duplicates.
 */
#include "game/race/session/RaceSceneSettings.h"
#include "engine/core/Declaration.h"
#include "engine/physics/PhysicMaterial.h"
#include "engine/render/Material.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/OutOfBoundsCinematic.h"
#include "game/race/cinematics/TakedownSequenceSelector.h"
#include "game/race/session/EndRaceSequences.h"
#include "game/race/session/intros/RaceIntro.h"
#include "game/race/track/CollectableFX.h"
#include "game/race/traffic/CivilianTrafficManager.h"
#include "game/vehicle/physics/DriftCar.h"

using KovraEngine::EndRaceSequences;

RaceSceneSettings::RaceSceneSettings() : endRaceSequences(std::make_unique<EndRaceSequences>()) {}
// Defined here because deleting endRaceSequences needs the complete type, which the header only
// declares.
RaceSceneSettings::~RaceSceneSettings() = default;

// Assigns into the existing object, so references obtained from EndSequences() stay valid and show
// the new contents.
void RaceSceneSettings::SetEndSequences(const EndRaceSequences& to) { *endRaceSequences = to; }

void RaceSceneSettings::RoadSurfaceMapping::Declare(engine::Declaration& d) {
  FIELD(PhysicMaterial);
  FIELD(SurfaceType);
}

// For the entries (A, x), (B, y), (A, z), material A gives z. An entry whose type is None counts
// as a match and returns None, not defaultType.
Kovra::RoadSurfaceType RaceSceneSettings::GetRoadSurfaceTypeByPhysicMaterial(
    engine::Ref<engine::PhysicMaterial> material, Kovra::RoadSurfaceType defaultType) const {
  // Without this check, null would match an entry whose material has not been set.
  if (!material) return defaultType;
  for (size_t i = _surfaceMaps.size(); i-- > 0;)  // backwards, so that later entries override earlier ones
    if (_surfaceMaps[i].PhysicMaterial == material) return _surfaceMaps[i].SurfaceType;
  return defaultType;
}

void RaceSceneSettings::DeclareSettings(engine::Declaration& d) {
  FIELD(gameplaySetupCar);
  FIELD(aiCar);
  FIELD(gameplaySetupCamera);
  FIELD(useAIPlayer);
  FIELD(autoOverrideAllEnviro);
  OPTIONAL(overrideMaterial);
  FIELD(performanceCurve_TopSpeed);
  FIELD(performanceCurve_Accel);
  FIELD(performanceCurve_Handling);
  FIELD(performanceCurve_TireGrip);
  FIELD(performanceCurve_MaxTurn);
  FIELD(performanceCurve_Boost);
  FIELD(performanceCurve_BoostRefillRate);
  FIELD(takedownFlashCurve);
  FIELD(takedownHitFlashDuration);
  FIELD(skidLineContainer);
  FIELD(respawnSequence);
  FIELD(playerCrashSequence);
  FIELD(civilianPhysicsMaterial);
  OPTIONAL(collectionFXTemplate);
  FIELD(trafficManager);
  FIELD(takedownSequences);
  d.Field("endRaceSequences", *endRaceSequences);  // FIELD needs a value, and this is a pointer
  FIELD(raceIntroSet);
  FIELD(raceIntroSequence);
  FIELD(raceIntroFallbacks);
  OPTIONAL(outOfBoundsCinematic);
  FIELD(finishMeshParent);
  FIELD(_surfaceMaps);
}
