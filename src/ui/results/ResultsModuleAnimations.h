#pragma once
#include <cstddef>
#include <vector>
#include "engine/animation/Sequence.h"
#include "engine/interface/Controls.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/results/ResultsLayout.h"

class EarningRow;

namespace UI {

class EndResultsModule;

// Reveals the results one by one, in real time: title, dialogue, panels, earnings row by row, coins, and finally the buttons. Any
// touch or key skips to the end.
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
  using Panels = std::vector<engine::Ref<engine::RectTransform>>;

  // ---- building the main sequence. Times are in s since its start; the returned time is that at which the next part may start.
  float AppendTitle();
  float InsertDialogue(float time);
  float InsertPanels(const Panels& panels, float time);  // the panels start one after another
  void InsertEarnings(float time);
  void AppendToastsAndButtons();

  // ---- called by the main sequence
  void ShowDialogue();
  void AnimateRows();
  void RevealButtons();

  // ---- steps of the above
  Panels VisiblePanels() const;
  float RowsDuration() const;  // s until all rows of the earnings have started
  void AnimateTotal();
  void ShowTotal(int cash);
  void OnRowStarted(size_t index);
  void ScrollDown();                                 // scrolls to the last earnings
  void OnOrientationChanged(bool) { ScrollDown(); }  // the height of the list has changed

  // ---- set by the template
  ResultsLayout layout;
  float delayBetweenEarningRows = .25f;  // s
  engine::Ref<engine::RectTransform> outcomeTitleContainer;
  engine::Ref<engine::RectTransform> resultsContainer;
  engine::Ref<engine::RectTransform> chainEventElements;
  engine::Ref<EarningRow> earningRowTotal;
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
