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
  engine::Ref<EndResultsModule> module;  // ResultsModuleAnimations sets it at its creation, before it calls any function

  void Update();              // needed whenever the device is rotated or a dialogue closes
  void UpdateEarningsList();  // needed whenever the height of the earnings changes, or when they are scrolled
  void Freeze();              // updates the layout, and switches automatic layout off, so that panels can be animated
  void Unfreeze();            // updates the layout, and switches automatic layout on again
  bool WillCoverCar() const;  // true: the earnings should appear only after the car has driven in

  // ---- set by the template
  void Declare(engine::Declaration& d);
  engine::Ref<RaceEndLeaderboard> leaderboard;
  engine::Ref<engine::RectTransform> bonusesContainer;  // panel of the earnings
  engine::Ref<engine::ScrollView> earningsList;
  engine::Ref<HotTipsCarousel> hotTips;

 private:
  // Where the car in the scene is visible. Covered: the earnings hide it.
  enum class CarPlace { AboveEarnings, BelowEarnings, BelowResults, Covered };
  CarPlace PlaceOfCar() const;
  bool DoAllEarningsFit() const;
  float FullEarningsHeight() const;  // units; with all rows
  float BottomOfResults() const;     // in portrait; units above the lower edge of the screen
  void StackColumns();
  void FitEarnings();

  std::vector<engine::Ref<engine::LayoutGroup>> columns;  // title and results; leaderboard and earnings
  engine::Ref<engine::SceneObject> moreAbove;             // hint that the first rows are scrolled out of sight
  engine::Ref<engine::RectTransform> viewOfCar;           // spacer that keeps the earnings below the car
  engine::Ref<engine::RectTransform> convoPlace;          // position of the dialogue's panel
};

}  // namespace UI
