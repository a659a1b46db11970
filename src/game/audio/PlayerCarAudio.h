#pragma once
#include "game/audio/CarAudio.h"

namespace KovraEngine {
class ScriptedSequence;
}

namespace KovraAudio {

// The player's car makes all sounds. It also controls the mix and the music: at the start, in crashes, in tunnels, and in the slow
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
  void UpdateBiome();
  void UpdateSurface();

  void UpdateMusicHeat();
  float _musicHeat = 0;  // intensity of the music, from 0 to 1, which rises in drifts and boosts

  // ---- slow motion of scripted sequences
  enum class SlowMotion {
    None,         // time hasn't slowed down yet
    SlowingDown,  // the sound of slow motion plays
    Slowest,      // the sound of slow motion plays
    Finished      // time speeds up again, though the sequence continues
  };
  bool IsSlowMotionAudible() const { return _slowMotion == SlowMotion::SlowingDown || _slowMotion == SlowMotion::Slowest; }
  void CheckSlowMotion();
  void CheckSlowMotionEnd(const KovraEngine::ScriptedSequence& sequence);
  void EndSlowMotion();

  SlowMotion _slowMotion = SlowMotion::None;
  engine::Ref<KovraEngine::ScriptedSequence> _currentSlowMotionSequence;
  bool _isSlowMotionTakedown = false;    // the sequence shows a takedown, which has a mix of its own
  float _slowMotionFadeOutDuration = 0;  // s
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

// Makes the car sound like that of the player or of an opponent: replaces an audio component of the other class, since the player
// can also drive cars of the AI. Returns the component; null if the car has none.
engine::Ref<CarAudio> AdaptCarAudio(engine::SceneObject& car, bool isPlayer);

}  // namespace KovraAudio
