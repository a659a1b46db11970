#pragma once
#include <vector>
#include "engine/interface/Controls.h"

class RaceEndLeaderboard;

namespace UI {

class EndResultsModule;
class HotTipsCarousel;

// Fits the results of a race to the screen: the earnings leave room for the leaderboard, for the car in the scene behind, and for
// the dialogue or the buttons below. The results stand in two columns, in portrait one below the other.
class ResultsLayout {
 public:
  engine::Ref<EndResultsModule> module;  // has to be set before the first update

  void Update();                         // needed whenever the device is rotated or a dialogue closes
  void Freeze();                         // switches automatic layout off, so that panels can be animated
  void Unfreeze();                       // updates the layout, and switches automatic layout on again
  void ShowWholeRows();                  // needed whenever the height of the earnings changes
  bool WillCoverCar() const;             // true if the earnings cover the car that drives in; they should then appear after it
  void Declare(engine::Declaration& d);  // declares the fields below as fields of the module

 private:
  bool IsCarBesideResults() const;
  float FullEarningsHeight() const;  // units; with all rows
  bool DoAllEarningsFit() const;     // true if all earnings fit into their column
  bool AreEarningsBelowCar() const;  // false in landscape
  float BottomOfResults() const;     // in portrait; units above the lower edge of the screen
  void StackColumns();
  void FitEarnings();

  std::vector<engine::Ref<engine::LayoutGroup>> columns;  // title and results; leaderboard and earnings
  engine::Ref<RaceEndLeaderboard> leaderboard;
  engine::Ref<engine::RectTransform> bonusesContainer;  // panel of the earnings
  engine::Ref<engine::ScrollView> earningsList;
  engine::Ref<engine::SceneObject> moreAbove;     // hint that the first rows are scrolled out of sight
  engine::Ref<engine::RectTransform> viewOfCar;   // spacer that keeps the earnings below the car
  engine::Ref<engine::RectTransform> convoPlace;  // position of the dialogue's panel
  engine::Ref<HotTipsCarousel> hotTips;
};

}  // namespace UI
