#pragma once
#include "game/audio/CarAudio.h"

namespace KovraEngine {
class ScriptedSequence;
}

namespace KovraAudio {

// The player's car makes all sounds. It also switches the mixer's snapshots: when the race starts, in a crash, and in the slow
// motion of scripted sequences.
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
  void UpdateBiome();
  void UpdateSurface();
  void UpdateMusicHeat();
  void CheckSlowMotion();
  void CheckSlowMotionEnd(float timeScale, float minTimeScale);
  void StartSlowMotion(bool isTakedown);
  void EndSlowMotion();

  float _musicHeat = 0;  // 0 to 1
  bool _slowMotionStarted = false;
  bool _slowMotionReachedLowest = false;
  bool _isSlowMotionTakedown = false;
  bool _slowMotionFinished = false;      // while the sequence continues at full speed
  float _slowMotionFadeInDuration = 0;   // s
  float _slowMotionFadeOutDuration = 0;  // s
  engine::Ref<KovraEngine::ScriptedSequence> _currentSlowMotionSequence;
};

// An opponent's car is heard only when it revs, boosts, brakes or hits traffic. Further sounds would drown out the player's car.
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

// Returns the car's audio component, or none. Replaces a component of the wrong class, since the player can also drive cars of the
// AI.
engine::Ref<CarAudio> FindCarAudio(engine::SceneObject& car, bool isPlayer);

}  // namespace KovraAudio
