#pragma once
#include "engine/interface/Graphics.h"
#include "game/race/session/GameEvents.h"
#include "toolkit/widgets/NumberCountAnimator.h"
#include "ui/hud/HUDStrings.h"
#include "ui/hud/IHUDInitialize.h"
#include "ui/hud/Redraw.h"

namespace UI {

struct ScoreUpdate {
  Redraw redraw = Redraw::IfChanged;
  bool updateCountWhenComplete = false;  // shows new takedowns once the score has counted up
};

// Takedowns and score of an endless takedown race. When flying points arrive, first the score counts up, then the takedowns.
class HUDTakedownScore : public engine::Component, public IHUDInitialize {
 public:
  void Initialize() override;
  void TriggerScoreUpdate();  // called when flying points have arrived
  void ForceUpdate();
  void UpdateCount(int count, Redraw redraw = Redraw::IfChanged);
  void UpdateScore(int score, ScoreUpdate update = {});
  void PunchCount();
  void PunchScore();
  void PulseContainerSegment(engine::Color color);
  bool AutoUpdate() const { return mAutoUpdate; }  // true if the values are also polled each frame
  void SetAutoUpdate(bool to) { mAutoUpdate = to; }
  engine::Ref<engine::RectTransform> ScoreRectTransform() const { return m_ScoreContainer; }  // target of flying points

  void OnGameStateChanged(const EngineStateEvent& event) {
    if (event.newState == ENGINESTATE::starting) ForceUpdate();
  }
  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  bool mInitialized = false;
  bool mAutoUpdate = false;
  int mCurrentCount = 0;
  int mCurrentScore = 0;
  HUDStrings mStringsCount{200, "0"};
  NumberCountAnimator mScoreCountAnimator;
  engine::Ref<engine::Tween> mPunchCountTween;
  engine::Ref<engine::Tween> mPunchScoreTween;
  engine::Ref<engine::RectTransform> m_CountContainer;
  engine::Ref<engine::RectTransform> m_ScoreContainer;
  engine::Ref<engine::TextLabel> m_CountText;
  engine::Ref<engine::TextLabel> m_ScoreText;
  engine::Color m_PositivePulseColor{0, 1, 0, 1};
  float m_TextPunchScale = 1.5f;  // to which a number jumps when it grows
};

}  // namespace UI
