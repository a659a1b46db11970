#pragma once
#include <any>
#include <string>
#include <utility>
#include <vector>
#include "game/meta/missions/ConversationLine.h"
#include "toolkit/framework/UIPopupBase.h"
#include "ui/dialogue/ConversationPopupSettings.h"
#include "ui/dialogue/TargetPointer.h"

struct EngineStateEvent;

namespace UI::Popups {

class ConversationPopupBaseModule;

// The popup in which characters talk to the player. It shows a chain of lines, each in a panel of the right type. It can also lift
// an element of the screen above its dark background and point at it; pressing the element then closes the popup. It runs in real
// time, so that a race can be paused meanwhile.
//   ShowConversationPopup  shows a conversation at once
//   CacheRaceConvoPopup    prepares one for a later moment of the race, when loading would make the game stutter
//   ShowFingerPopup        only points at an element
//   UIPopupManager::Open   for game code that doesn't know this class, see OpenWith
class ConversationPopup : public UIPopupBase {
 public:
  using Params = std::vector<std::string>;  // values for the placeholders in the texts
  // Delays for UIPopupManager::DelayPopupShow, in s
  static constexpr float PopupScreenTransitionDelay = 1.25f;
  static constexpr float PopupShortDelay = .5f;

  // ---- creation. These functions return null while another conversation is open, and then never call the callback. Popups that
  // only point at an element are always created.
  static engine::Ref<ConversationPopup> ShowConversationPopup(
      const ConversationLine& line, ClosedCallback closed = {}, const Params& params = {}) {
    return Create(line, {.OnClosed = std::move(closed)}, params, Opening::AtOnce);
  }
  static engine::Ref<ConversationPopup> ShowConversationPopup(
      const ConversationLine& line, const ConversationPopupSettings& settings, const Params& params = {}) {
    return Create(line, settings, params, Opening::AtOnce);
  }
  // Creates the popup ahead of time; UIPopupManager::ActivatePopup shows it.
  static engine::Ref<ConversationPopup> CacheRaceConvoPopup(
      const ConversationLine& line, const ConversationPopupSettings& settings, const Params& params = {}) {
    return Create(line, settings, params, Opening::Later);
  }
  static engine::Ref<ConversationPopup> ShowFingerPopup(
      engine::Ref<engine::RectTransform> tutorialTarget, const FingerPopupSettings& settings = {});
  static void CloseFingerPopup();  // closes all popups that only point

  // ---- progress
  void OnNextPressed();            // shows the next line, or closes the popup
  void SetTutorialConditionMet();  // continues the conversation, since the player has done what it asks for
  void TriggerTutorialPointer() { isPointerTriggered = true; }  // shows the finger, if WaitForPointerTrigger has held it back
  // Points at another element, for instance after the screen has recreated the target; null: at nothing.
  void RepositionFingerPopup(engine::Ref<engine::RectTransform> target) { pointer->ReplaceTarget(target); }

  // ---- state
  Row<DConvoData> ConvoData() const { return line.convo; }
  Row<DDialogue> MissionDialogueData() const { return line.dialogue; }
  bool IsMultiConvo() const { return OpenedFromPreviousConversation || next; }  // the conversation has several lines
  bool ReactsToTouches() const;  // false if only the target or the screen behind can continue the conversation

  template <class T> engine::Ref<T> GetModuleAs() const { return currentPanel.template As<T>(); }
  engine::Ref<ConversationPopupBaseModule> currentPanel;                // null while the popup only points
  bool OpenedFromPreviousConversation = false;                          // this isn't the first line of the conversation
  ConversationButtonRule ButtonRule = ConversationButtonRule::Default;  // callers may change it until the popup appears

  // ---- as a popup
  void OpenWith(const std::any& argument, ClosedCallback closed) override;  // argument: a ConversationLine or a ShowcaseLine
  void AnimateIn() override;
  void AnimateOut() override;
  void OnPopupClosed() override;
  bool IsReplaceable() const override { return IsFingerOnly(); }
  void HandleBackButton() override {}  // conversations can't be cancelled
  // Returns false during a lesson, in which the player can pause the race.
  bool TakesBackButton() const override { return !line.convo || !line.convo->IsTutorialPopup(); }
  void AtCreation() override;
  void AtFirstFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  bool TakesTouchesWhileMoving() const override { return true; }  // players who read fast needn't wait for the animation
  enum class Opening { AtOnce, Later };
  static engine::Ref<ConversationPopup> Create(
      const ConversationLine& line, const ConversationPopupSettings& settings, const Params& params, Opening opening);
  void Begin(const ConversationLine& line, const ConversationPopupSettings& settings, const Params& params);
  bool IsFingerOnly() const;

  // ---- the current line
  void ShowLine();
  void SetupPanel();
  void BlockFastTaps();
  void ShowNextLine();
  void PlayNextSound() const;
  // The panels for the different lines; their templates have the same names. None: the popup only points.
  ENUM_IN_CLASS(PanelType, None, Small, Dark, Dossier, Full, Tutorial)
  PanelType PanelForLine() const;

  ConversationLine line;
  ConversationLine next;  // the line that follows; false if there is none
  Params convoParams;
  ConversationPopupSettings settings;     // OnClosed is always empty here: UIPopupBase stores that callback
  PanelType panelType = PanelType::None;  // type of currentPanel
  engine::Ref<engine::RectTransform> moduleContainer;
  engine::Ref<engine::SceneObject> spamBlocker;  // blocks touches for a moment, so that fast tapping skips no line
  engine::Ref<engine::Tween> spamBlockerTimer;

  // ---- the element that the popup points at
  bool PointsAtTarget() const;
  bool WaitsForTarget() const;
  void SetupTouches();
  void StartPointing();
  engine::Routine WaitAndPoint();

  engine::Ref<TargetPointer> pointer;
  engine::Ref<engine::RunningRoutine> pointRoutine;
  bool isPointerTriggered = false;  // TriggerTutorialPointer was called
  bool isConditionMet = true;       // false until the player has pressed the target, if there is one

  // ---- the dark background (ConversationPopupBackground.cpp)
  bool IsBackgroundWanted() const;
  void SetupBackground();
  void DetachBackground();
  void TakeOverBackground();

  engine::Ref<engine::Graphic> backgroundImage;
  float backgroundAlpha = .6f;
  bool isBackgroundShown = false;

  // ---- changes of race and screen
  void OnEngineStateChanged(const EngineStateEvent& event);
  void OnDimensionsChanged(Kovra::ScreenDimensions newDimensions, Kovra::ScreenDimensions oldDimensions);
};

}  // namespace UI::Popups
