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

// Cutscenes around a race, loaded together with it: the showcase of the track before the start, and the outro after a victory or
// defeat. They all show a second copy of the player's car.
class RaceCinematics : public Kovra::ResourceLoaderSingleton<RaceCinematics> {
 public:
  engine::Event<> CinematicStarted;                     // an outro has started
  engine::Ref<engine::RunningRoutine> Load() override;  // null without a level
  void PlayOutroCinematic(bool win) { StartRoutine(PlayOutro(win)); }
  engine::Ref<TrackShowcaseRaceIntro> TrackShowcaseIntro() const { return mRaceIntro; }
  engine::Ref<RaceFinishAnimation> ActiveOutroAnimation() const { return mRaceOutro; }  // has a camera of its own as a child

 protected:
  void OnAwake() override;
  void OnDestroyed() override;
  void OnUnload() override;

 private:
  engine::Routine LoadVehicle(std::string descriptor);
  engine::Routine LoadTrackShowcase();
  enum class Fallback { None, StartBiome };
  engine::Routine LoadShowcase(std::string name, Fallback fallback);
  engine::Routine SetUpShowcase(engine::Ref<TrackShowcaseRaceIntro> showcase);
  engine::Routine LoadBackdrop(BIOME biome);
  engine::Routine LoadScene(std::string path, engine::Ref<engine::SceneObject>* destination);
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
