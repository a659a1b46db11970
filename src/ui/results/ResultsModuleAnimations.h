#pragma once
#include "engine/animation/Tween.h"
#include "engine/interface/Controls.h"
#include "toolkit/widgets/KovraButton.h"

namespace UI {

class EndResultsModule;

// Shows the results bit by bit, in real time: title, dialogue, panels, earnings row by row, coins, and in the end the buttons.
// A touch anywhere skips to the end.
class ResultsModuleAnimations : public engine::Component {
 public:
  void StartAnimation();  // once the module on this object has built its results
  void EndAnimation();

  void AtCreation() override;
  void EachFrame() override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 private:
  void SweepRows();
  void OnRowStarts(size_t index);
  void OnTurned(bool) { ScrollDown(); }
  void ScrollDown();
  void CountTotal();
  void ShowTotal(int cash);
  void ShowDialogue();
  void RevealButtons();
  float HeightOfEarnings() const;  // units; -1: as much as there is
  bool AreEarningsBelowCar() const;
  void FitEarnings();
  void ShowWholeRows();
  bool WillCoverCar() const;
  void HoldPanels(bool hold);  // out of their groups' hands, so that they can move
  void Stack();                // on an upright screen the second column lies right below the first

  float delayBetweenEarningRows = .25f;  // s
  std::vector<engine::Ref<engine::LayoutGroup>> columns;
  engine::Ref<engine::ScrollView> earningsList;
  engine::Ref<engine::SceneObject> moreAbove;    // tells that its first rows are out of sight
  engine::Ref<engine::RectTransform> viewOfCar;  // keeps the earnings below it
  engine::Ref<engine::CanvasGroup> buttonsContainer;

  engine::Ref<EndResultsModule> module;
  engine::Ref<engine::Sequence> mainSequence;
  engine::Ref<engine::Tween> totalCount;
  int counted = 0;
};

}  // namespace UI
