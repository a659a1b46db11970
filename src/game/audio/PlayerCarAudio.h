#pragma once
#include "game/audio/CarAudio.h"

namespace KovraEngine {
class ScriptedSequence;
}

namespace KovraAudio {

// The player's car has all sounds, and moves the mix: into the race, into a crash, and into the slow motion of the race's
// scripted sequences.
class PlayerCarAudio : public CarAudio {
 public:
  void Respawn() override;

 protected:
  void OnInitialized() override;
  void OnUpdate() override;
  void Crashing() override;
  void OnRaceIntroFinished() override;

 private:
  static constexpr Kovra::RoadSurfaceType DefaultSurfaceType = Kovra::RoadSurfaceType::Asphalt;
  void UpdatePlace();
  void UpdateSurface();
  void LiftMusic();
  void CheckSlowMotion();
  void CheckSlowMotionEnd(float timeScale, float lowest);
  void StartSlowMotion(bool isTakedown);
  void EndSlowMotion();

  float _musicHeat = 0;  // 0 to 1
  bool _slowMotionStarted = false, _slowMotionReachedLowest = false, _isSlowMotionTakedown = false;
  bool _slowMotionFinished = false;                                     // the sequence goes on at full speed
  float _slowMotionFadeInDuration = 0, _slowMotionFadeOutDuration = 0;  // s
  engine::Ref<KovraEngine::ScriptedSequence> _currentSlowMotionSequence;
};

// A rival's car is heard when it revs, boosts, brakes and runs into the traffic; the rest would drown the player's.
class OpponentCarAudio : public CarAudio {
 public:
  void StartFuryMode() override {}
  void StopFuryMode() override {}
  void Landing(float, bool) override {}
  void WallKnock(float, engine::Vector3) override {}
  void CarKnock(float, engine::Vector3, bool) override {}
  void Takedown(bool, engine::Ref<KovraEngine::DriftCar>) override {}

 protected:
  void Idling() override {}
  void Starting() override {}
  void Accelerating() override {}
  void Boosting() override {}
  void Crashing() override {}
  void Jumping() override {}
  void PlaySurface() override {}
  void StopSurface() override {}
  void PlayTravelWind() override {}
  void PlayAirtimeWind() override {}
};

// That of a car, or none. Its kind goes by the car's part in the race: the computer's cars can be the player's too.
engine::Ref<CarAudio> FindCarAudio(engine::SceneObject& car, bool isPlayer);

}  // namespace KovraAudio
