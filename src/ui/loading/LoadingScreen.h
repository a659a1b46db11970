#pragma once
#include "engine/core/Static.h"
#include "toolkit/framework/UIScreenBase.h"
#include "ui/loading/LoadingRaceModule.h"

// Covers what goes on behind it: a switch between screens under a plain spinner, the loading of a race under what the player
// should know of it.
class LoadingScreen : public UIScreenBase {
 public:
  static constexpr float FadeSpeed = 2;    // alpha per second of interface time
  static constexpr float ReadingTime = 2;  // s that a race can be read of once it is ready

  LoadingScreen() { screenType = UIScreenType::Loading; }
  void SetRaceData(Row<DRace> race);  // for the next opening; none, or a tutorial race: the plain spinner
  static void HideLoaderOnNextScreenTransition(bool hide) { hideNextLoad = hide; }  // it opens without being seen
  bool IsActive() const { return isActive; }  // from the start of an opening to the end of the closing
  bool IsTransitioning() const { return isTransitioning; }

  void ParseHistoryTag(const std::any& shown) override;  // a Row<DRace>, before it opens
  engine::Routine WaitUntilRead() override;              // of a race; at once when none shows
  void HandleBackButton() override {}
  engine::Routine OnScreenOpen() override;
  engine::Routine OnScreenClose() override;
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  static engine::Static<bool> hideNextLoad;
  engine::Ref<engine::SceneObject> loadingContainer;  // all that there is to see
  engine::Ref<engine::Image> backdrop;
  engine::Ref<engine::RectTransform> spinnerStandard;
  engine::Ref<UI::LoadingRaceModule> raceModule;
  bool isRace = false, opening = false, isTransitioning = false, isActive = false;
  bool isLesson = false;             // a tutorial race: nothing to read, so it stays as black as before
  float screenLoadDelayTime = .25f;  // s that it stays once it covers everything
};
