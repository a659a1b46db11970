#pragma once
#include <any>
#include "engine/core/Static.h"
#include "toolkit/framework/UIScreenBase.h"
#include "ui/loading/LoadingRaceModule.h"

// Covers a change of screens with a spinner, or the loading of a race with information about that race.
class LoadingScreen : public UIScreenBase {
 public:
  static constexpr float FadeSpeed = 2;    // alpha per second of interface time
  static constexpr float ReadingTime = 2;  // s; maximum time for which the information stays visible after the race has loaded

  LoadingScreen() { screenType = UIScreenType::Loading; }
  void SetRaceData(Row<DRace> race);  // for the next opening; null or a tutorial race: only the spinner
  static void HideLoaderOnNextScreenTransition(bool hide) { hideNextLoad = hide; }  // the next opening is invisible
  bool IsActive() const { return isActive; }  // from the start of the opening to the end of the closing
  bool IsTransitioning() const { return isTransitioning; }

  void ParseHistoryTag(const std::any& tag) override;  // tag: a Row<DRace>; called before the screen opens
  engine::Routine WaitUntilRead() override;            // returns at once unless race information is shown
  void HandleBackButton() override {}
  engine::Routine OnScreenOpen() override;
  engine::Routine OnScreenClose() override;
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  static engine::Static<bool> hideNextLoad;
  engine::Ref<engine::SceneObject> loadingContainer;  // all visible parts
  engine::Ref<engine::Image> backdrop;
  engine::Ref<engine::RectTransform> spinnerStandard;
  engine::Ref<UI::LoadingRaceModule> raceModule;
  bool isRace = false;
  bool opening = false;
  bool isTransitioning = false;
  bool isActive = false;
  bool isTutorial = false;           // tutorial races have nothing to read, so the screen stays black
  float screenLoadDelayTime = .25f;  // s for which the screen stays after the fade-in
};
