#pragma once
#include <vector>
#include "engine/animation/Sequence.h"
#include "engine/interface/Graphics.h"
#include "game/race/session/GameEvents.h"
#include "game/race/takedowns/TakedownEvent.h"
#include "toolkit/widgets/NumberCountAnimator.h"

namespace UI {

// Shows the points of a takedown and its styles, or the points of a streak. The points count up while the root container rises and
// fades in. Then the container fades out, and a copy of the points flies to the score. For this flight the whole panel moves, in
// which only the copy is still visible.
class HUDTakedownInfo : public engine::RectPart {
 public:
  // onAnimComplete: called when the points have reached the target. Without a target or points, it isn't called.
  void Play(const TakedownEvent& ev, engine::Ref<engine::RectTransform> pointsTarget = nullptr,
      engine::Callback<> onAnimComplete = nullptr);
  void SetAutoPlay(bool to) { m_AutoPlay = to; }  // false: only Play shows takedowns

  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

  // ---- automatic playback after each takedown; disabled in the game
  bool AutoPlay() const { return m_AutoPlay; }
  void OnEngineStateChanged(const EngineStateEvent& event);
  void OnTakedown(const TakedownEvent& ev);

 private:
  // Stages of the animation, in s
  static constexpr float AnimInDuration = .35f;
  static constexpr float AnimHoldDuration = .3f;
  static constexpr float AnimOutDuration = .25f;
  static constexpr float AnimTravelDuration = .35f;
  void OnOrientationChanged(bool) { StoreRestPosition(); }
  void StoreRestPosition();  // stores where the present layout has placed the panel
  int PointsOf(const TakedownEvent& ev) const;
  void UpdateTypesText(const std::vector<TakedownStyleData>& dataList);
  void TransitionIn();
  void OnCountUpComplete();
  void TransitionOut();
  void FlyToTarget(float delay);
  void OnFlightStart();
  void OnFlightEnd();
  void KillTweens();

  int mPointsTotal = 0;
  // Positions of the parts while they aren't animated. When the device is rotated, the layout changes only mRootPosition.
  engine::Vector2 mRootPosition{0};           // of the whole panel
  engine::Vector2 mRootContainerPosition{0};  // of m_RootContainer within the panel
  engine::Vector2 mTypeTextPosition{0};       // of m_TypesText within m_RootContainer
  engine::Ref<engine::CanvasGroup> mRootGroup;
  engine::Ref<engine::Sequence> mTweenSequenceIn;
  engine::Ref<engine::Sequence> mTweenSequenceOut;
  // The flight of the points to the score
  engine::Ref<engine::Sequence> mAwardSequence;
  engine::Ref<engine::RectTransform> mAwardPointTarget;
  engine::Callback<> mAwardAnimOnComplete;
  engine::Ref<engine::TextLabel> mAwardPointsText;  // copy of the points label
  NumberCountAnimator mPointsCountUpAnimator;
  double mCountUpStartTime = 0;  // s of real time

  engine::Ref<engine::RectTransform> m_RootContainer;
  engine::Ref<engine::RectTransform> m_PointsLayout;
  engine::Ref<engine::TextLabel> m_PointsText;
  engine::Ref<engine::TextLabel> m_TypesText;  // names of the takedown's styles
  bool m_AutoPlay = true;
  bool m_IsCombo = false;  // shows the points of the streak instead of those of the takedown
};

}  // namespace UI
