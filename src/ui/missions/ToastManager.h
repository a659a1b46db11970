#pragma once
#include <deque>
#include <string>
#include "core/MonoSingleton.h"
#include "game/data/dialogue/DStoryCharacter.h"
#include "toolkit/widgets/ProgressBar.h"

class MissionData;

// Reports the progress of missions at the edge of the screen, one after another. Screens that mustn't be covered hold the reports
// back, as do coins that fly to the header. Without an instance, progress is only marked as seen.
class ToastManager : public MonoSingleton<ToastManager> {
 public:
  static void ScheduleToastMessage(
      engine::Shared<MissionData> mission);  // marks the progress as seen, unless an earlier toast for the mission waits
  struct Progress {
    int current = 0;
    int max = 1;
    int previous = 0;  // the progress that was last shown
  };
  static void ScheduleToastMessage(Row<DCopy> title, Row<DStoryCharacter> character, const Progress& progress);
  static bool AnyToastsPending() { return IsInstantiated() && !Instance()->pendingToasts.empty(); }
  static void CanShowToasts(bool to);  // allows toasts, or holds them back
  void OnToastPressed();               // closes the toast

  void AtFirstFrame() override;
  void EachFrame() override { CheckPendingToasts(); }
  void Declare(engine::Declaration& d) override;

 protected:
  void OnAwake() override;
  void OnDestroyed() override;

 private:
  static constexpr engine::Vector2 hiddenPosition{0, 320};  // units; above the edge of the screen
  struct ToastData {
    std::string ID;  // id of the mission or title; only one toast per ID waits in the queue
    Row<DStoryCharacter> character;
    std::string title;
    float requiredValue = 1;
    float currentValue = 0;
    float previousValue = 0;
    bool valuesAreDistance = false;  // true: the values are distances in the player's unit, and progressSuffix is the unit's name
    std::string progressSuffix;
    bool IsComplete() const { return requiredValue <= currentValue; }
  };
  void OnProgress(engine::Shared<MissionData> mission) { ScheduleToastMessage(mission); }
  static ToastData MakeToast(MissionData& mission);
  bool Schedule(const ToastData& toast);  // false if one with this ID is already waiting
  void CheckPendingToasts();              // shows the next toast as soon as it may appear
  void FillPanel(const ToastData& toast);
  void FillBar();
  void KeepOpen();
  void ShowCompletedMark();
  void CloseToast();
  void AtClosed();

  std::deque<ToastData> pendingToasts;
  ToastData currentToastData;
  bool canShowToasts = true;
  bool isToastShown = false;
  engine::Ref<engine::Tween> toastTween;  // slides in or out, or waits
  engine::Ref<engine::RectTransform> container;
  engine::Ref<engine::RectTransform> completeContainer;
  engine::Ref<engine::TextLabel> missionTitle;
  engine::Ref<ProgressBar> progressBar;
  engine::Ref<engine::RawImage> character;
};
