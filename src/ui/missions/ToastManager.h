#pragma once
#include <deque>
#include "core/MonoSingleton.h"
#include "game/data/dialogue/DStoryCharacter.h"
#include "toolkit/widgets/ProgressBar.h"

class MissionData;

// Tells at the edge of the screen how missions get on, one after another. Screens that mustn't be covered hold them back, and so do
// coins that fly to the header below. Without one in the scene, reports only count as seen.
class ToastManager : public MonoSingleton<ToastManager> {
 public:
  static void ScheduleToastMessage(engine::Shared<MissionData> mission);
  static void ScheduleToastMessage(Row<DCopy> title, Row<DStoryCharacter> character, int current, int max, int previous);
  static bool AnyToastsPending() { return IsInstantiated() && !Instance()->pendingToasts.empty(); }
  static void CanShowToasts(bool to);
  void OnToastPressed();  // away with it

  void AtFirstFrame() override;
  void EachFrame() override { CheckPendingToasts(); }
  void Declare(engine::Declaration& d) override;

 protected:
  void OnAwake() override;
  void OnDestroyed() override;

 private:
  struct ToastData {
    std::string ID;  // of the mission: only one waits for each
    Row<DStoryCharacter> character;
    std::string title;
    float requiredValue = 1, currentValue = 0, previousValue = 0;
    bool valuesAreDistance = false;
    std::string progressSuffix;
    bool IsComplete() const { return requiredValue <= currentValue; }
  };
  void OnProgress(engine::Shared<MissionData> mission) { ScheduleToastMessage(mission); }
  static ToastData Describe(MissionData& mission);
  bool Schedule(const ToastData& toast);  // false: one of it waits already
  void CheckPendingToasts();
  void FillBar();
  void KeepOpen();
  void ShowMark();  // that it is done
  void CloseToast();
  void AtClosed();

  std::deque<ToastData> pendingToasts;
  ToastData currentToastData;
  bool canShowToasts = true;
  engine::Vector2 anchor{0, 320};  // where the panel hides
  bool isToastShown = false;
  engine::Ref<engine::Tween> toastTween;  // its way in or out, or its stay
  engine::Ref<engine::RectTransform> container, completeContainer;
  engine::Ref<engine::TextLabel> missionTitle;
  engine::Ref<ProgressBar> progressBar;
  engine::Ref<engine::RawImage> character;
};
