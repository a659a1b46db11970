#pragma once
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

// What is played around a race, loaded with it: a look at the track before it, and a scene for the winner or the loser where
// it ends. All of them show a second copy of the player's car.
class RaceCinematics : public Kovra::ResourceLoaderSingleton<RaceCinematics> {
 public:
  engine::Event<> CinematicStarted;                     // an outro runs
  engine::Ref<engine::RunningRoutine> Load() override;  // none: there is no level
  void PlayOutroCinematic(bool win) { StartRoutine(PlayOutro(win)); }
  engine::Ref<TrackShowcaseRaceIntro> TrackShowcaseIntro() const { return mRaceIntro; }
  engine::Ref<RaceFinishAnimation> ActiveOutroAnimation() const { return mRaceOutro; }  // its child camera shows it

 protected:
  void OnAwake() override;
  void OnDestroyed() override;
  void OnUnload() override;

 private:
  engine::Routine LoadVehicle(std::string look);
  engine::Routine LoadTrackShowcase();
  engine::Routine LoadShowcase(std::string name, bool canFallBack);
  engine::Routine LoadBackdrop(BIOME biome);
  engine::Routine LoadScene(std::string path, engine::Ref<engine::SceneObject>* into);
  void OnEngineStateChanged(const EngineStateEvent& event);
  void MoveBackdrop(BIOME to);
  engine::Routine PlayOutro(bool win);

  engine::Ref<Vehicles::Vehicle> mVehicle;  // none: it couldn't be built
  bool mHasTriedVehicle = false;
  engine::Ref<TrackShowcaseRaceIntro> mRaceIntro;
  engine::Ref<RaceFinishAnimation> mRaceOutro;
  engine::Ref<engine::SceneObject> mOutroAnimationWin, mOutroAnimationLose, mOutroBackdrop;
  BIOME mBackdropBiome = BIOME::NA, mEndBiome = BIOME::NA;  // of the backdrop that is loaded; where the race was won or lost
};

}  // namespace KovraEngine
