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
  static constexpr float screenLoadDelayTime = .25f;  // time in s from the end of the fade-in until the screen counts as open

  LoadingScreen() { screenType = UIScreenType::Loading; }
  // ---- these two only apply to the next opening
  void SetRaceData(Row<DRace> race);  // the race to describe; null: only a spinner; a tutorial race: black
  static void HideLoaderOnNextScreenTransition(bool hide) { hideNextLoad = hide; }  // true: the screen stays invisible

  bool IsActive() const { return phase != Phase::Closed; }
  bool IsTransitioning() const { return phase == Phase::Opening || phase == Phase::Closing; }

  void ParseHistoryTag(const std::any& tag) override;  // tag: a Row<DRace>; called before the screen opens
  engine::Routine WaitUntilRead() override;            // returns at once unless race information is shown
  void HandleBackButton() override {}
  engine::Routine OnScreenOpen() override;
  engine::Routine OnScreenClose() override;
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  void OpenInvisibly();
  static engine::Static<bool> hideNextLoad;
  engine::Ref<engine::SceneObject> loadingContainer;  // all visible parts
  engine::Ref<engine::Image> backdrop;
  engine::Ref<engine::RectTransform> spinnerStandard;
  engine::Ref<UI::LoadingRaceModule> raceModule;
  enum class Phase { Closed, Opening, Open, Closing } phase = Phase::Closed;
  enum class Contents {
    Spinner,
    Race,  // information about the race
    Black  // tutorial races have nothing to read
  } contents = Contents::Spinner;
};
