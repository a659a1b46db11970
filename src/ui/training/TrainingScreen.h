#pragma once
#include <vector>
#include "toolkit/framework/UIScreenBase.h"
#include "toolkit/widgets/ProgressBar.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/training/TrainingItems.h"
#include "ui/training/TrainingStage.h"

namespace UI {

// The screen between the races of the training: shows completed races, the next race, and the loan car. A race that has just been
// won is ticked off, and the next one expands; after the last race the player gets their first own car.
class TrainingScreen : public UIScreenBase {
 public:
  TrainingScreen() { screenType = UIScreenType::Training; }
  // progress: number of races that were completed when the player left the screen. The screen celebrates the races won since then.
  static void SetInitialProgress(int progress) { _currentProgress = progress; }
  void Track_On_Race_Press();

  engine::Routine OnScreenOpen() override;
  engine::Routine OnScreenClose() override;
  void HandleBackButton() override {}  // there is no screen to go back to
  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  struct CompletedElements {  // shown after the last race of the training
    engine::Ref<engine::SceneObject> Container;
    engine::Ref<engine::Graphic> ModalBackground;
    engine::Ref<KovraButton> ContinueButton;
    void Declare(engine::Declaration& d);
  };
  engine::Routine EnterScreen(int progress);
  engine::Routine CompleteTraining();  // for a player who has closed the game before the celebration of the last race
  engine::Routine LoadStage();
  engine::Routine PlayCarRevealAnimation();
  void PlayCarIdleAnimation();
  void PopulateMissionItemList(int progress);
  void ShowProgress(int progress);
  void ShowCard();
  engine::Routine PlayMissionCompleteAnimation(int from, int to);
  engine::Routine PlayTrainingCompleteAnimation();
  engine::Ref<engine::Tween> ExpandRow(int index);  // enlarges a row to the height of the card, which can then replace the row
  float WipeOutRows();                              // returns the duration of its animation, in s
  void ShowFarewellDialogue();
  void CheckTutorial(float delay);  // despite its name: points the finger at the next race, after a delay in s
  void OnClickContinueButton();
  engine::Routine LeaveScreen();
  void GoHome();
  void TriggerResponse(bool isPortrait);  // called after a rotation of the device
  void PlaceDialogue(bool isPortrait);

  static engine::Static<int> _currentProgress;
  static engine::Static<bool> HasSeenScreenThisSession;  // the car's entrance is only played the first time
  engine::Ref<TrainingBackdropEnvironment> mCarEnvironment;
  std::vector<engine::Ref<TrainingMissionItem>> mMissionListItems;
  engine::Ref<Popups::ConversationPopup> mActivePopup;
  bool isActivePopupFinger = false;  // true if mActivePopup is the finger that points at the next race
  engine::Ref<engine::RunningRoutine> mEnterCoroutine;
  engine::Ref<engine::RunningRoutine> mCarAnimationCoroutine;

  engine::Ref<engine::RectTransform> m_LayoutRoot;  // the list with its progress
  engine::Ref<engine::LayoutGroup> m_ListLayoutGroup;
  engine::Ref<ProgressBar> m_ProgressBar;
  engine::Ref<TrainingCurrentMissionItem> m_TrainingCurrentMissionItem;
  engine::Ref<TrainingMissionItem> m_TrainingMissionItem;  // template of the rows
  engine::Ref<engine::SceneObject> m_HeadlineNormal;
  engine::Ref<engine::SceneObject> m_HeadlineComplete;
  engine::Ref<engine::SceneObject> m_ProgressBarCompleteFx;
  engine::Ref<engine::TextLabel> m_CarName;
  engine::Ref<engine::CanvasGroup> m_CarBadge;
  engine::Ref<engine::CanvasGroup> m_OnLoanBadge;
  engine::Ref<engine::RawImage> bgSceneImage;
  engine::Ref<engine::RectTransform> conversationPopupPosPortrait;
  engine::Ref<engine::RectTransform> conversationPopupPosLandscape;
  CompletedElements m_CompletedElements;

  // Durations and pauses of the animations, in s of real time
  static constexpr float m_ProgressBarFillDuration = .3f;
  static constexpr float m_ProgressBarFillDelay = .5f;
  static constexpr float m_CompletedItemDelay = .5f;
  static constexpr float m_CarRevealDelay = .25f;
  static constexpr float m_ItemExpandDuration = .25f;
  static constexpr float m_ItemWipeOutDelay = .2f;
  static constexpr float m_ItemWipeOutInterval = .2f;
  static constexpr float m_ItemWipeOutDuration = .3f;
};

}  // namespace UI
