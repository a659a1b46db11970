#pragma once
#include <cstddef>
#include <vector>
#include "engine/animation/Tween.h"
#include "engine/interface/Controls.h"
#include "toolkit/widgets/KovraButton.h"

class EarningRow;
class KovraButton;
class RaceEndLeaderboard;

namespace UI {

class EndResultsModule;
class HotTipsCarousel;

// Reveals the results one by one, in real time: title, dialogue, panels, earnings row by row, coins, and finally the buttons. Any
// touch skips to the end.
class ResultsModuleAnimations : public engine::Component {
 public:
  void StartAnimation();  // called when the module on this object has set up the results
  void EndAnimation();

  void AtCreation() override;
  void EachFrame() override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 private:
  static constexpr float delayBetweenPanels = .18f;  // s

  // The parts of the main sequence. Times: s since its start.
  std::vector<engine::Ref<engine::RectTransform>> VisiblePanels() const;
  float AppendTitleAndDialogue();  // returns when the panels may begin
  float InsertPanels(const std::vector<engine::Ref<engine::RectTransform>>& panels, float time);  // returns when they end
  void InsertEarnings(float time);
  void AnimateRows();
  void OnRowStarted(size_t index);
  void OnOrientationChanged(bool) { ScrollDown(); }
  void ScrollDown();
  void AnimateTotal();
  void ShowTotal(int cash);
  void ShowDialogue();
  void RevealButtons();
  float EarningsHeight() const;  // units; -1: fills the available space
  bool AreEarningsBelowCar() const;
  void FitEarnings();
  void ShowWholeRows();
  bool WillCoverCar() const;
  void FreezeLayout(bool freeze);  // disables the layout groups, so that panels can be animated
  void StackColumns();             // in portrait, places the second column right below the first

  float delayBetweenEarningRows = .25f;  // s
  std::vector<engine::Ref<engine::LayoutGroup>> columns;
  // The parts of the results
  engine::Ref<engine::RectTransform> outcomeTitleContainer;
  engine::Ref<engine::RectTransform> resultsContainer;
  engine::Ref<engine::RectTransform> chainEventElements;
  engine::Ref<RaceEndLeaderboard> leaderboard;
  engine::Ref<engine::RectTransform> bonusesContainer;
  engine::Ref<EarningRow> earningRowTotal;
  engine::Ref<HotTipsCarousel> hotTips;
  engine::Ref<KovraButton> buttonRetry;
  engine::Ref<KovraButton> buttonContinue;
  engine::Ref<engine::ScrollView> earningsList;
  engine::Ref<engine::SceneObject> moreAbove;    // hint that the first rows are scrolled out of sight
  engine::Ref<engine::RectTransform> viewOfCar;  // spacer that keeps the earnings below the car
  engine::Ref<engine::CanvasGroup> buttonsContainer;

  engine::Ref<EndResultsModule> module;
  engine::Ref<engine::Sequence> mainSequence;
  engine::Ref<engine::Tween> totalTween;
  int displayedTotal = 0;
};

}  // namespace UI
