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
  void Track_On_Race_Press();  // called by the card's button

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

  // ---- opening. progress: number of completed races
  engine::Routine EnterScreen(int progress);
  engine::Routine LoadStage();  // loads the scene with the car
  engine::Routine PlayCarRevealAnimation();
  void PlayCarIdleAnimation();

  // ---- the list of races
  void PopulateMissionItemList(int progress);
  void ShowProgress(int progress);
  void ShowCard();
  engine::Ref<engine::Tween> ExpandRow(int index);  // enlarges a row to the height of the card, which can then replace the row
  float WipeOutRows();                              // returns the duration of its animation, in s

  // ---- celebrations
  engine::Routine PlayMissionCompleteAnimation(int from, int to);  // from, to: number of completed races before and now
  engine::Routine PlayTrainingCompleteAnimation();
  engine::Routine CompleteTraining();  // used if the player closed the game before the celebration of the last race

  // ---- finger and dialogue
  void PointAtNextRace(float delay);  // shows the finger after a delay in s
  void ShowFarewellDialogue();
  void PlaceDialogue(bool isPortrait);
  void TriggerResponse(bool isPortrait);  // called after a rotation of the device

  // ---- leaving
  void OnClickContinueButton();
  engine::Routine LeaveScreen();
  void AddFirstCar();               // asks the server for the player's first own car, then reveals it
  void RevealCar(Row<DCar> model);  // opens the next screen with the player's car of this model
  void GoHome();

  // ---- state
  static engine::Static<int> _currentProgress;           // see SetInitialProgress
  static engine::Static<bool> HasSeenScreenThisSession;  // the car's entrance is only played the first time
  engine::Ref<TrainingBackdropEnvironment> mCarEnvironment;
  std::vector<engine::Ref<TrainingMissionItem>> mMissionListItems;
  engine::Ref<Popups::ConversationPopup> mActivePopup;
  bool isActivePopupFinger = false;  // true if mActivePopup is the finger; false if it is the farewell dialogue
  engine::Ref<engine::RunningRoutine> mEnterCoroutine;
  engine::Ref<engine::RunningRoutine> mCarAnimationCoroutine;

  // ---- set by the template
  engine::Ref<engine::RectTransform> m_LayoutRoot;  // the list with its progress
  engine::Ref<engine::LayoutGroup> m_ListLayoutGroup;
  engine::Ref<ProgressBar> m_ProgressBar;
  engine::Ref<TrainingCurrentMissionItem> m_TrainingCurrentMissionItem;  // the card of the next race
  engine::Ref<TrainingMissionItem> m_TrainingMissionItem;                // is copied for each row
  engine::Ref<engine::SceneObject> m_HeadlineNormal;
  engine::Ref<engine::SceneObject> m_HeadlineComplete;
  engine::Ref<engine::SceneObject> m_ProgressBarCompleteFx;
  engine::Ref<engine::TextLabel> m_CarName;
  engine::Ref<engine::CanvasGroup> m_CarBadge;
  engine::Ref<engine::CanvasGroup> m_OnLoanBadge;
  engine::Ref<engine::RawImage> bgSceneImage;  // shows the scene with the car
  // Places of the farewell dialogue
  engine::Ref<engine::RectTransform> conversationPopupPosPortrait;
  engine::Ref<engine::RectTransform> conversationPopupPosLandscape;
  CompletedElements m_CompletedElements;

  // ---- durations and pauses of the animations, in s of real time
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
