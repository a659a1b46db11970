#pragma once
#include <string>
#include "engine/core/Event.h"
#include "game/boot/ResourceLoaderSingleton.h"
#include "game/race/session/GameEvents.h"
#include "game/race/track/LevelController.h"

namespace KovraEngine {

class RaceFinishAnimation;
class TrackShowcaseRaceIntro;
namespace Vehicles {
class Vehicle;
}

// Cutscenes around a race, loaded together with the race: the showcase of the track before the start, and the outro after a victory
// or defeat. They all show a second copy of the player's car.
class RaceCinematics : public Kovra::ResourceLoaderSingleton<RaceCinematics> {
 public:
  engine::Ref<engine::RunningRoutine> Load() override;                                   // null without a level
  engine::Ref<TrackShowcaseRaceIntro> TrackShowcaseIntro() const { return mRaceIntro; }  // null if the race has none

  void PlayOutroCinematic(bool win) { StartRoutine(PlayOutro(win)); }
  engine::Event<> CinematicStarted;  // an outro has started
  // The outro that is playing, or null. It has a camera of its own as a child.
  engine::Ref<RaceFinishAnimation> ActiveOutroAnimation() const { return mRaceOutro; }

 protected:
  void OnAwake() override;
  void OnDestroyed() override {}
  void OnUnload() override;

 private:
  // ---- loading
  engine::Routine LoadVehicle();
  engine::Routine LoadScene(std::string path, engine::Ref<engine::SceneObject>* copy);
  engine::Routine LoadBackdrop();
  engine::Routine LoadTrackShowcase();
  engine::Routine LoadShowcase(std::string name);

  // ---- outro
  void OnEngineStateChanged(const EngineStateEvent& event);
  void ChangeBackdrop(BIOME biome);
  engine::Routine PlayOutro(bool win);

  engine::Ref<Vehicles::Vehicle> mVehicle;  // null if it couldn't be built
  bool mHasTriedVehicle = false;            // true once building the car has ended, even without success
  engine::Ref<TrackShowcaseRaceIntro> mRaceIntro;

  engine::Ref<RaceFinishAnimation> mRaceOutro;
  engine::Ref<engine::SceneObject> mOutroAnimationWin;
  engine::Ref<engine::SceneObject> mOutroAnimationLose;
  engine::Ref<engine::SceneObject> mOutroBackdrop;
  BIOME mBackdropBiome = BIOME::NA;  // biome for which the backdrop was loaded
  BIOME mEndBiome = BIOME::NA;       // biome in which the race ended
};

}  // namespace KovraEngine
