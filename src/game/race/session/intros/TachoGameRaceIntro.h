#pragma once
#include <optional>
#include <vector>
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

// The rev-counter start: the revs rise while the player holds a control, and their value at "go" decides how well the car gets
// away. The countdown begins with the first press; a tutorial comes first for new players. The HUD draws the dial.
//   TachoGameRaceIntro.cpp         from the camera animation to "go"
//   TachoGameRaceIntroLaunch.cpp   the rev-counter game, and the boost for its result
class TachoGameRaceIntro : public RaceIntro {
 public:
  static engine::Static<bool> TutorialRunning;                             // reset by the HUD when the tutorial ends
  static engine::Static<engine::Shared<ITachoDataProvider>> DialOverride;  // for developers: replaces the dial of the player's car

  bool m_PlayAnimation = true;     // a camera animation comes first; set by templates, and by code with SetPlayAnimation
  bool m_WaitForAnimation = true;  // the rev counter appears only after this animation
  bool PlayAnimation() const { return m_PlayAnimation; }
  void SetPlayAnimation(bool to) { m_PlayAnimation = to; }

  // ---- set in the scene
  engine::Ref<ScriptedSequence> m_Sequence;                         // camera sequence of the start
  engine::Ref<engine::Transform> m_Anchor;                          // camera position; raised behind tall cars
  engine::Ref<CameraAnimation> m_Animation;                         // camera animation before the rev counter appears
  engine::Ref<engine::Animator> m_CountdownAnimator;                // animates the countdown numbers: "Countdown" is 1 to 4
  std::vector<engine::Ref<engine::SceneObject>> m_CountdowNumbers;  // objects that show the countdown numbers
  engine::Vector3 m_ChassisRumbleScale{.2f, .5f, .5f};              // m
  float m_ChassisRumbleSpeed = .5f;                                 // rate per second at which the body approaches its next offset

  // The camera's shaking, by the needle's position (0 to 1).
  engine::Curve cameraRumbleAmplitude = engine::Curve::Linear(0, .02f, 1, .5f);
  engine::Curve cameraRumbleFrequency = engine::Curve::Linear(0, 1, 1, 2);

  float m_AutoBoostDelay = .25f;     // s from "go" to the boost that rewards a good start
  float m_BoostFillPerfect = 1;      // share of the boost tank after a perfect start
  float m_BoostFillGood = .5f;       // the same after a good start
  bool m_PreventTapControls = true;  // locks tap steering, since the thumb that revs would also steer
  bool m_ShowTapReminder = true;     // tells the player when this lock ends
  float m_MinTapControlDelay = 1;    // s after "go" until tap steering works again, if the start was perfect
  float m_MaxTapControlDelay = 1;    // the same if the start has failed
  float m_CountdownDelay = 2;        // time in s from the first press to the countdown

  void Reset() override;
  bool Validate() const override;  // false without a player at the wheel
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

  // ---- not called by the game yet
  bool WaitForAnimation() const { return m_WaitForAnimation; }
  void SetWaitForAnimation(bool to) { m_WaitForAnimation = to; }

 protected:
  void OnPlay() override;
  void OnCompleted() override;

 private:
  void PlayAnimationOrBegin();
  void BeginRevving();
  void MainLoop();
  void WatchForFirstPress();
  void StartSequence();
  void RaiseCameraAnchor();
  void PlaceNumbers();
  void ShowNumber(int step);  // 1 to 3 show "three" to "one", 4 shows "go"
  void HideNumbers();
  engine::Routine Tutorial();

  // TachoGameRaceIntroLaunch.cpp
  enum class HandleInput { No, Yes };
  void GameStep(HandleInput input);
  void HoldCar();
  void MoveNeedle();
  void ShakeBody();
  void Launch();
  float SteeringLockAfterGo(TachoResult result) const;  // s
  engine::Routine BoostAfterDelay(TachoResult result);
  engine::Routine LockSteering();

  engine::Ref<PlayerCarInput> PlayerInput() const;
  bool IsThrottleHeld() const;
  const engine::Shared<ITachoDataProvider>& Dial() const { return DialOverride ? DialOverride : mDataProvider; }
  engine::Shared<ITachoDataProvider> mDataProvider;  // gives the properties of the dial for the player's car
  StartCountdown countdown;
  bool mHasInput = false;              // a control is held
  bool mScreenPressed = false;         // the player has pressed a control for the first time, which starts the countdown
  bool mIsFTUE = false;                // the player's first start of this kind
  float mFirstPressDelay = 0;          // time in s until the player's first press is accepted
  float mRevValue = 0;                 // the needle's position on the dial, 0 to 1
  float mRevValueMin = 0;              // its position for an idling engine
  bool mLockSteeringControl = false;   // true until "go", while tap steering is locked
  float mLockSteeringDelay = 0;        // time in s for which tap steering stays locked after "go"
  std::optional<float> mAnchorHeight;  // original height of m_Anchor
};

}  // namespace KovraEngine
