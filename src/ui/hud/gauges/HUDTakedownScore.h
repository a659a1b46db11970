#pragma once
#include "engine/interface/Graphics.h"
#include "game/race/session/GameEvents.h"
#include "toolkit/widgets/NumberCountAnimator.h"
#include "ui/hud/HUDStrings.h"
#include "ui/hud/IHUDInitialize.h"
#include "ui/hud/Redraw.h"

namespace UI {

// Takedowns and score of an endless takedown race. After a takedown, HUDTakedownInfo shows its points and lets them fly to this
// gauge. When they arrive, first the score counts up, then the number of takedowns.
class HUDTakedownScore : public engine::Component, public IHUDInitialize {
 public:
  void Initialize() override;
  engine::Ref<engine::RectTransform> ScoreRectTransform() const { return m_ScoreContainer; }  // target of flying points
  void TriggerScoreUpdate();  // called when flying points have arrived
  // Called after a takedown without points: updates only the number of takedowns.
  void UpdateCount(int count, Redraw redraw = Redraw::IfChanged);

  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

  // ---- not used by the game yet. With AutoUpdate, EachFrame reads both values from the race.
  bool AutoUpdate() const { return mAutoUpdate; }
  void SetAutoUpdate(bool to) { mAutoUpdate = to; }
  void EachFrame() override;

 private:
  void ForceUpdate();
  void UpdateScore(int score);
  void ShowScore(int score);  // displays the score at once, without animation
  void PunchCount();
  void PunchScore();
  void PulseContainerSegment(engine::Color color);
  void OnGameStateChanged(const EngineStateEvent& event) {
    if (event.newState == ENGINESTATE::starting) ForceUpdate();
  }

  bool mInitialized = false;  // the widget may be active before its first race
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
  float m_TextPunchScale = 1.5f;  // scale to which the text jumps for a moment when its number increases
};

}  // namespace UI
