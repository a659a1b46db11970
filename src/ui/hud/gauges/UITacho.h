#pragma once
#include <vector>
#include "engine/core/Pointers.h"
#include "engine/interface/Graphics.h"
#include "game/race/session/GameEvents.h"
#include "game/race/session/LevelGoalCheck.h"
#include "toolkit/framework/Transition.h"
#include "toolkit/widgets/DataBinderBehaviour.h"

class UIPopupBase;
namespace KovraEngine {
class ITachoDataProvider;
}

namespace UI {

class UITachoResultAnimation;
class UIThumbprint;

// The rev counter at the start of a race: a needle over a green zone ("primary") between two red zones ("secondary"). The player
// has to keep the needle in the green zone until the start. TachoGameRaceIntro has the rules; this dial only displays its events.
class UITacho : public DataBinderBehaviour<engine::Shared<KovraEngine::ITachoDataProvider>> {
 public:
  using Provider = engine::Shared<KovraEngine::ITachoDataProvider>;
  void SetValue(float value) { mInputValue = engine::Clamp01(value); }  // the engine's speed, 0 to 1
  void UpdateZones();                                                   // has to be called after a change of the bound data
  const std::vector<engine::Ref<engine::RectTransform>>& NumberRectTransforms() const { return m_NumberTransforms; }

  // ---- events of the race intro; public for tests
  void OnTachoGameStart(Provider provider);
  void OnTachoInput(float inputState);  // 1: pressed; 0: released, as in the HUD event
  void ShowThumbTutorial();

  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void EachFrame() override {
    if (HasBoundData()) UpdateNeedle(Transition::Animated);
  }
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void UpdateImmediately() { UpdateNeedle(Transition::Instant); }
  float NeedleEaseFactor() const { return m_NeedleEaseFactor; }
  void SetNeedleEaseFactor(float to) { m_NeedleEaseFactor = to; }

 protected:
  void OnBinding(Provider provider) override;
  void OnDestroyed() override { CloseFingerPopup(); }

 private:
  void OnHUDEventReceived(const EngineHUDEvent& event);
  void OnEngineStateChanged(const EngineStateEvent& event);
  void OnTachoGameEnded();
  void SetInputState(bool pressed);  // presses or releases the pedal
  void ResetView();
  void UpdateNeedle(Transition transition);
  float GetNeedleAngleForInputValue(float inputValue) const { return m_AngleOffset - m_AngleRange * inputValue; }  // degrees

  void ShowResult(TachoResult result);
  void HideResult();
  // The thumb indicator shows where to press. The tutorial adds a popup with a finger that points at it.
  void ShowThumbIndicator();
  void HideThumbIndicator();
  void CloseFingerPopup();

  bool mIsPressed = false;
  float mInputValue = 0;  // 0 to 1
  engine::Ref<UIPopupBase> mThumbTutorialPopup;

  engine::Ref<engine::RectTransform> m_DialContainer;
  engine::Ref<engine::RectTransform> m_PedalGraphic;
  engine::Ref<engine::RectTransform> m_Needle;
  engine::Ref<engine::RectTransform> m_ZoneContainer;
  engine::Ref<engine::RectTransform> m_PrimaryHighlightContainer;
  engine::Ref<UITachoResultAnimation> m_ResultAnimation;
  std::vector<engine::Ref<engine::RectTransform>> m_NumberTransforms;  // the numbers on the dial, evenly spaced from end to end
  engine::Ref<engine::Image> m_PrimaryHighlight;                       // lights up while the needle is in the green zone
  engine::Ref<engine::Image> m_PrimaryZoneGraphic;                     // green
  engine::Ref<engine::Image> m_SecondaryZoneLeftGraphic;               // red
  engine::Ref<engine::Image> m_SecondaryZoneRightGraphic;              // red
  engine::Ref<UIThumbprint> m_ThumbControl;                            // may be absent, like pedal and result
  float m_NeedleEaseFactor = 30;                                       // 1/s; how fast the needle approaches the ends of the dial
  float m_AngleOffset = 0;                                             // the needle's angle at 0, in degrees
  float m_AngleRange = 180;                                            // degrees
};

}  // namespace UI
