#pragma once
#include "engine/core/Curve.h"
#include "game/race/session/intros/RollingStartIntro.h"

// Rolling starts that can be filmed on any track. Each has a source file of its own.
namespace KovraEngine {

// The camera falls from the sky towards the player, while time speeds up from slow motion to normal.
class RollingStartIntro_Aerial : public RollingStartIntro_Base {
 protected:
  void StartSequence() override;
  void MoveCamera() override;
};

// The camera cuts from rival to rival, and finally to the player.
class RollingStartIntro_CameraCuts : public RollingStartIntro_Base {
 public:
  // aimAndTrack: the camera follows the car from behind. stationary: the camera waits ahead of the car.
  ENUM_IN_CLASS(RS_VANTAGE_POINT_STYLE, aimAndTrack, stationary)
 protected:
  void StartSequence() override;
  void MoveCamera() override;

 private:
  static constexpr int playerIndex = -1;  // _carIndex while the player is filmed

  void BeginShot();
  void FilmRival();
  void FilmPlayer();
  void WatchCarPass();
  void FollowDepartingCar();
  RS_VANTAGE_POINT_STYLE _currentRSVantagePointStyle = RS_VANTAGE_POINT_STYLE::aimAndTrack;
};

// The camera stands far ahead, lets the player's car approach, and turns with the car as it passes.
class RollingStartIntro_FrontOnPassThrough : public RollingStartIntro_Base {
 public:
  bool Validate() const override;  // false for tracks that aren't made of pieces: they may begin with a bend
 protected:
  void StartSequence() override;
  void MoveCamera() override;

 private:
  float ApproachCar(float shareOfTimeLeft);  // moves the camera; returns how near the car is, 1 at the camera
  static float SwingTimeScale(float proximity, float progress);
  void SwingBehind(float progress);
};

// The camera looks from beside the player to the rival ahead.
class RollingStartIntro_OverShoulder : public RollingStartIntro_Base {
 public:
  engine::Curve overShoulderTimeScale;  // time scale during one second of slow motion
  void Declare(engine::Declaration& d) override;

 protected:
  void StartSequence() override;
  void MoveCamera() override;

 private:
  void ZoomInOnRival(float elapsed);  // elapsed: time in s since the zoom began
};

}  // namespace KovraEngine
