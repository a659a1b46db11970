#pragma once
#include <optional>
#include "game/meta/missions/ConversationLine.h"
#include "toolkit/framework/UIPopupBase.h"
#include "ui/dialogue/TargetPointer.h"

struct EngineStateEvent;

namespace UI::Popups {

class ConversationPopupBaseModule;

ENUM(ConversationDarkenBackground, Default, On, Off);  // Default: as the line says
// when a dark panel has a button: Default, when the line names one
ENUM(ConversationButtonRule, Default, Never, Always, OnlyIfMultiConvo);

// How a conversation is held.
struct ConversationPopupSettings {
  engine::Vector2 PanelOffset{0};  // units
  ConversationDarkenBackground DarkBackground = ConversationDarkenBackground::Default;
  ConversationButtonRule ButtonRule = ConversationButtonRule::Default;
  bool IgnoreInput = false;        // lies below all other popups, and lets every touch through
  bool BlockClickThrough = false;  // a touch anywhere goes on
  bool AllowModalClickToClose = true;
  UIPopupBase::ClosedCallback OnClosed;
  std::optional<TutorialPopupSettings> TutorialSettings;  // what it points at
};

// Through this the game's people speak to the player. It shows a chain of lines, each in the panel that fits its kind, and can
// lift something of the screen behind above its own darkness and point at it: then it closes when that is pressed. It runs on
// real time, so that a race may stand still meanwhile.
class ConversationPopup : public UIPopupBase {
 public:
  using Params = std::vector<std::string>;                                           // for the numbered places of the texts
  static constexpr float PopupScreenTransitionDelay = 1.25f, PopupShortDelay = .5f;  // s, for DelayPopupShow

  // None while another conversation is open; then nobody is called. One that only points is always made.
  static engine::Ref<ConversationPopup> ShowConversationPopup(
      const ConversationLine& line, ClosedCallback closed = {}, const Params& params = {});
  static engine::Ref<ConversationPopup> ShowConversationPopup(
      const ConversationLine& line, const ConversationPopupSettings& settings, const Params& params = {}) {
    return Create(line, settings, params, true);
  }
  // Made ahead; UIPopupManager's ActivatePopup shows it.
  static engine::Ref<ConversationPopup> CacheRaceConvoPopup(
      const ConversationLine& line, const ConversationPopupSettings& settings, const Params& params = {}) {
    return Create(line, settings, params, false);
  }
  // With a ConversationLine, or a ShowcaseTalk
  void OpenWith(const std::any& shown, ClosedCallback closed) override;
  // Only the finger, at the target or, if given, at a part of it.
  static engine::Ref<ConversationPopup> ShowFingerPopup(bool darkenBG, engine::Ref<engine::RectTransform> tutorialTarget,
      ClosedCallback closed = {}, engine::Ref<engine::RectTransform> fingerTarget = nullptr,
      engine::Vector2 fingerOffset = engine::Vector2(0));
  static void CloseFingerPopup();  // all that only point

  void OnNextPressed();                                         // the next line, or the end
  void SetTutorialConditionMet();                               // what it pointed at was done
  void TriggerTutorialPointer() { isPointerTriggered = true; }  // for a pointer that waits
  // the screen behind has made it anew
  void RepositionFingerPopup(engine::Ref<engine::RectTransform> target) { pointer->Reposition(target); }

  Row<DConvoData> ConvoData() const { return line.convo; }
  Row<DDialogue> MissionDialogueData() const { return line.dialogue; }
  bool IsMultiConvo() const { return OpenedFromPreviousConversation || next; }
  bool HearsTouches() const;  // else only what it points at leads on, or what lies behind it

  engine::Ref<ConversationPopupBaseModule> currentPanel;  // none while it only points
  template <class T> engine::Ref<T> GetModuleAs() const { return currentPanel.template As<T>(); }
  ConversationButtonRule ButtonRule = ConversationButtonRule::Default;
  bool OpenedFromPreviousConversation = false;  // this line follows another one

  void AnimateIn() override;
  void AnimateOut() override;
  void OnPopupClosed() override;
  bool MakesRoom() const override { return IsFingerOnly(); }
  void HandleBackButton() override {}  // nobody leaves a conversation
  bool TakesBackButton() const override {
    return !line.convo || !line.convo->IsTutorialPopup();
  }  // a race can be paused in a lesson
  void AtCreation() override;
  void AtFirstFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  static engine::Ref<ConversationPopup> Create(
      const ConversationLine& line, const ConversationPopupSettings& settings, const Params& params, bool activate);
  void OnEngineStateChanged(const EngineStateEvent& event);
  void Begin(const ConversationLine& line, const ConversationPopupSettings& settings, const Params& params);
  bool IsFingerOnly() const;
  std::string PanelTemplate() const;  // for the line; "" when it only points
  void Setup(bool follows);
  void SetupPanel();
  void SetupBackground();
  void LeaveShade();
  void TakeOverShade();
  void AtDimensions(Kovra::ScreenDimensions, Kovra::ScreenDimensions);
  void GoOn();
  void PointAtTarget();
  engine::Routine WaitAndPoint();
  bool WaitsForTarget() const;

  ConversationLine line, next;
  Params convoParams;
  ConversationPopupSettings settings;
  std::string panelTemplate;  // from which the present panel was made
  engine::Ref<TargetPointer> pointer;
  engine::Ref<engine::RectTransform> moduleContainer;
  engine::Ref<engine::Graphic> backgroundImage;
  engine::Ref<engine::SceneObject> spamBlocker;  // takes the touches of those who press on too fast
  engine::Ref<engine::RunningRoutine> pointing;
  engine::Ref<engine::Tween> spamBlockerTimer;
  float backgroundAlpha = .6f;
  bool isBackgroundShown = false, isConditionMet = true, isPointerTriggered = false;
};

}  // namespace UI::Popups
