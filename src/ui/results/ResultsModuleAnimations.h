#pragma once
#include <cstddef>
#include <vector>
#include "engine/animation/Tween.h"
#include "engine/interface/Controls.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/results/ResultsLayout.h"

class EarningRow;
class RaceEndLeaderboard;

namespace UI {

class EndResultsModule;
class HotTipsCarousel;

// Reveals the results one by one, in real time: title, dialogue, panels, earnings row by row, coins, and finally the buttons. Any
// touch skips to the end.
class ResultsModuleAnimations : public engine::Component {
 public:
  void StartAnimation();  // called when the module on this object has set up the results
  void EndAnimation();    // skips to the end

  void AtCreation() override;
  void EachFrame() override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 private:
  static constexpr float delayBetweenPanels = .18f;  // s

  // ---- the parts of the main sequence; times in s since its start
  std::vector<engine::Ref<engine::RectTransform>> VisiblePanels() const;
  float AppendTitleAndDialogue();  // returns the time at which the first panel may start
  // Lets the panels start one after another from this time on. Returns the time at which the next part may start.
  float InsertPanels(const std::vector<engine::Ref<engine::RectTransform>>& panels, float time);
  void InsertEarnings(float time);

  // ---- called by the main sequence
  void ShowDialogue();
  void AnimateRows();
  void AnimateTotal();
  void RevealButtons();

  void OnRowStarted(size_t index);
  void OnOrientationChanged(bool) { ScrollDown(); }  // the height of the list has changed
  void ScrollDown();                                 // scrolls to the last earnings
  void ShowTotal(int cash);

  // ---- set by the template
  ResultsLayout layout;
  float delayBetweenEarningRows = .25f;  // s
  engine::Ref<engine::RectTransform> outcomeTitleContainer;
  engine::Ref<engine::RectTransform> resultsContainer;
  engine::Ref<engine::RectTransform> chainEventElements;
  engine::Ref<RaceEndLeaderboard> leaderboard;
  engine::Ref<engine::RectTransform> bonusesContainer;  // panel of the earnings
  engine::Ref<engine::ScrollView> earningsList;
  engine::Ref<EarningRow> earningRowTotal;
  engine::Ref<HotTipsCarousel> hotTips;
  engine::Ref<engine::CanvasGroup> buttonsContainer;
  engine::Ref<KovraButton> buttonRetry;
  engine::Ref<KovraButton> buttonContinue;

  // ---- state
  engine::Ref<EndResultsModule> module;
  engine::Ref<engine::Sequence> mainSequence;  // null when all results are visible
  engine::Ref<engine::Tween> totalTween;
  engine::Ref<engine::Tween> scrollTween;
  int displayedTotal = 0;
};

}  // namespace UI
