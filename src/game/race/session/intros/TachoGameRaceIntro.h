#pragma once
#include "engine/core/Curve.h"
#include "engine/core/Pointers.h"
#include "engine/core/Routine.h"
#include "game/race/cameras/CameraAnimation.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/intros/RaceIntro.h"
#include "game/race/session/intros/StartCountdown.h"
#include "game/race/session/intros/Tacho.h"

namespace KovraEngine {

class PlayerCarInput;

// The rev-counter start: held controls let the revs rise, and where they stand at "go" decides how the player gets away. The
// countdown begins with the first press; who never played it is told first how it goes. The HUD draws the dial.
//   TachoGameRaceIntro.cpp         from the first picture to "go"
//   TachoGameRaceIntroLaunch.cpp   the game itself, and what the result is worth
class TachoGameRaceIntro : public RaceIntro {
 public:
  static engine::Static<bool> TutorialRunning;                             // the HUD ends it
  static engine::Static<engine::Shared<ITachoDataProvider>> DialOverride;  // for developers: goes before the dial of the car

  bool m_PlayAnimation = true, m_WaitForAnimation = true;
  bool PlayAnimation() const { return m_PlayAnimation; }
  void SetPlayAnimation(bool to) { m_PlayAnimation = to; }
  bool WaitForAnimation() const { return m_WaitForAnimation; }
  void SetWaitForAnimation(bool to) { m_WaitForAnimation = to; }

  // ---- set in the scene
  engine::Ref<ScriptedSequence> m_Sequence;           // frames the start
  engine::Ref<engine::Transform> m_Anchor;            // where its camera stands; higher behind tall cars
  engine::Ref<CameraAnimation> m_Animation;           // before it all
  engine::Ref<engine::Animator> m_CountdownAnimator;  // of the numbers: "Countdown" is 1 to 4
  std::vector<engine::Ref<engine::SceneObject>> m_CountdowNumbers;
  engine::Vector3 m_ChassisRumbleScale{.2f, .5f, .5f};  // m
  float m_ChassisRumbleSpeed = .5f;
  engine::Curve cameraRumbleAmplitude = engine::Curve::Linear(0, .02f, 1, .5f),
                cameraRumbleFrequency = engine::Curve::Linear(0, 1, 1, 2);
  float m_AutoBoostDelay = .25f;                               // s after "go"
  float m_BoostFillPerfect = 1, m_BoostFillGood = .5f;         // of the tank
  bool m_PreventTapControls = true, m_ShowTapReminder = true;  // who steers by tapping would steer with the thumb that revs
  float m_MinTapControlDelay = 1, m_MaxTapControlDelay = 1;    // s
  float m_CountdownDelay = 2;                                  // s from the first press

  void Reset() override;
  bool Validate() const override;  // somebody is at the wheel
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 protected:
  void OnPlay() override;
  void OnCompleted() override;

 private:
  void Begin();
  void BeginGame();
  void MainLoop();
  void WatchForFirstPress();
  void FrameStart();
  void RaiseAnchor();
  void PlaceNumbers();
  void ShowNumber(int step);
  engine::Routine Tutorial();

  // TachoGameRaceIntroLaunch.cpp
  void GameStep(bool withInput);
  void MoveNeedle(bool held);
  void ShakeBody();
  void Launch();
  engine::Routine BoostLater(TachoResult result);
  engine::Routine LockSteering();

  engine::Ref<PlayerCarInput> Hands() const;
  bool IsOnGas() const;
  const engine::Shared<ITachoDataProvider>& Dial() const { return DialOverride ? DialOverride : mDataProvider; }
  engine::Shared<ITachoDataProvider> mDataProvider;  // of the player's car
  StartCountdown countdown;
  bool mHasInput = false, mScreenPressed = false, mIsFTUE = false;
  float mFirstPressDelay = 0;             // s
  float mRevValue = 0, mRevValueMin = 0;  // of the dial; at rest
  bool mLockSteeringControl = false;      // until "go"
  float mLockSteeringDelay = 0;           // s after it
  std::optional<float> mAnchorHeight;     // as it was set
};

}  // namespace KovraEngine
