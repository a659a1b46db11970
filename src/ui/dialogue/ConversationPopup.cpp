#include "ui/dialogue/ConversationPopup.h"
#include "engine/core/Register.h"
#include "engine/interface/Template.h"
#include "game/data/missions/DMissionDialogue.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/race/session/GameEvents.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/dialogue/ConversationPopupDarkModule.h"

using namespace engine;

namespace UI::Popups {

REGISTER(ConversationPopup);

using Kind = DConvoData::eConversationType;

static Static<Ref<Graphic>> fadingBackground;  // background of the last conversation while it fades out

void ConversationPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(moduleContainer);
  OPTIONAL(backgroundImage);
  OPTIONAL(spamBlocker);
  FIELD(backgroundAlpha);
}

void ConversationPopup::AtCreation() {
  UIPopupBase::AtCreation();
  pointer = object->Get<TargetPointer>();
  GameEvents::EngineStateChanged.Add<&ConversationPopup::OnEngineStateChanged>(this);
  Kovra::DeviceScreen::ScreenDimensionsChanged.Add<&ConversationPopup::OnDimensionsChanged>(this);
}

// Hides the popup while the pause menu is open.
void ConversationPopup::OnEngineStateChanged(const EngineStateEvent& event) {
  if (event.newState != ENGINESTATE::paused && event.oldState != ENGINESTATE::paused) return;
  const float scale = event.newState == ENGINESTATE::paused ? 0 : 1;
  RectTransform()->SetLocalScale(Vector3(scale, scale, 1));
}

// ---- creation

Ref<ConversationPopup> ConversationPopup::ShowConversationPopup(
    const ConversationLine& line, ClosedCallback closed, const Params& params) {
  ConversationPopupSettings settings;
  settings.BlockClickThrough = true;
  settings.OnClosed = std::move(closed);
  return Create(line, settings, params);
}

Ref<ConversationPopup> ConversationPopup::ShowFingerPopup(
    Ref<engine::RectTransform> tutorialTarget, FingerPopupSettings fingerSettings) {
  auto& rows = Data_UI::TutorialPopup();
  ConversationPopupSettings settings;
  settings.BlockClickThrough = true;
  settings.OnClosed = std::move(fingerSettings.closed);
  settings.TutorialSettings = {.TutorialTarget = tutorialTarget,
      .PointerTarget = fingerSettings.fingerTarget,
      .PointerOffset = fingerSettings.fingerOffset,
      .ShowPointer = true,
      .ButtonEnabled = true};
  return Create(fingerSettings.darkenBG ? rows.Tutorial_FingerOnly_Dark() : rows.Tutorial_FingerOnly(), settings, /*params=*/{});
}

Ref<ConversationPopup> ConversationPopup::Create(
    const ConversationLine& line, const ConversationPopupSettings& settings, const Params& params, bool activate) {
  const Ref<ConversationPopup> popup =
      UIPopupManager::CreatePopup<ConversationPopup>(UIPopupType::Conversation, activate, line.IsOf(Kind::ArrowOnly));
  if (!popup) return CouldNotCreatePopup(settings.OnClosed);
  popup->Begin(line, settings, params);
  return popup;
}

void ConversationPopup::OpenWith(const std::any& argument, ClosedCallback closed) {
  ConversationPopupSettings newSettings;
  newSettings.OnClosed = std::move(closed);
  const auto* showcase = std::any_cast<ShowcaseLine>(&argument);
  if (!showcase) {
    newSettings.BlockClickThrough = true;
    return Begin(std::any_cast<ConversationLine>(argument), newSettings, /*params=*/{});
  }
  newSettings.DarkBackground = ConversationDarkenBackground::Off;
  newSettings.ButtonRule = ConversationButtonRule::OnlyIfMultiConvo;
  Begin(showcase->line, newSettings, showcase->params);
  using Panel = ConversationPopupDarkModule;
  if (const Ref<Panel> panel = GetModuleAs<Panel>())
    panel->SetAnchorAlignment(IsPortrait() ? Panel::AnchorAlignment::Default : Panel::AnchorAlignment::DefaultLand);
}

void ConversationPopup::Begin(
    const ConversationLine& firstLine, const ConversationPopupSettings& newSettings, const Params& params) {
  // Returns the lifted element to its screen, however the popup is closed.
  OnInitialise(To(this, [popup = Ref<ConversationPopup>(this), closed = newSettings.OnClosed](Ref<UIPopupBase> closedPopup) {
    if (popup) {
      popup->pointer->Release();
      popup->DetachBackground();
    }
    closed(closedPopup);
  }));
  line = firstLine;
  next = line.Next();
  convoParams = params;
  settings = newSettings;
  settings.OnClosed = nullptr;
  ButtonRule = newSettings.ButtonRule;
  SetAllowModalClickToClose(newSettings.AllowModalClickToClose);
  pointer->Pressed.Add<&ConversationPopup::SetTutorialConditionMet>(this);
  Setup();
}

bool ConversationPopup::IsFingerOnly() const {
  auto& rows = Data_UI::TutorialPopup();
  return line.convo && (line.convo == rows.Tutorial_FingerOnly() || line.convo == rows.Tutorial_FingerOnly_Dark());
}

void ConversationPopup::CloseFingerPopup() {
  if (const Ref<UIPopupManager> manager = UIPopupManager::InstanceOrDefault())
    manager->CloseReplaceablePopups(UIPopupType::Conversation);
}

// ---- lines

std::string ConversationPopup::PanelTemplate() const {
  if (const auto* dossier = dynamic_cast<const DMissionDialogue*>(line.dialogue.Get()); dossier && !dossier->dossierId.empty())
    return "dialogue/Dossier";
  if (line.dialogue || line.convo->IsDarkPopup()) return "dialogue/Dark";
  if (line.IsOf(Kind::ArrowOnly)) return "";
  if (line.IsOf(Kind::Full)) return "dialogue/Full";
  return line.convo->IsSmallPopup() ? "dialogue/Small" : "dialogue/Tutorial";
}

void ConversationPopup::Setup() {
  isConditionMet = true;
  KovraButton::ForceClearPressedButton();
  if (pointRoutine) pointRoutine->Stop();
  SetupPanel();
  SetupBackground();
  const bool takesInput = panelTemplate == "dialogue/Dossier" || !settings.IgnoreInput;
  canvasGroup->SetBlocksTouches(takesInput);
  canvasGroup->SetInteractable(takesInput);
  if (settings.IgnoreInput) UIPopupManager::Instance()->SetPopupAsFirst(this);
  if (OpenedFromPreviousConversation) {
    if (currentPanel) currentPanel->AnimateIn_Short();
    PointAtTarget();
  }
  Kill(spamBlockerTimer);
  if (!spamBlocker) return;
  spamBlocker->SetActive(line.convo && !line.convo->IsTutorialPopup() && !line.IsOf(Kind::ArrowOnly));
  spamBlockerTimer = Tween::Delay(.5f, To(this, [this] { spamBlocker->SetActive(false); }))->SetUnscaled();
}

void ConversationPopup::SetupPanel() {
  const std::string newTemplate = PanelTemplate();
  if (newTemplate != panelTemplate && currentPanel) currentPanel->object->Destroy();
  panelTemplate = newTemplate;
  if (newTemplate.empty()) return;
  if (!currentPanel) {
    currentPanel = Templates::Make(newTemplate, moduleContainer->object)->Get<ConversationPopupBaseModule>();
    currentPanel->Popup = this;
    currentPanel->SetVisible(true, Transition::Instant);
  }
  currentPanel->ParseData(line, convoParams);
  currentPanel->Reposition(settings.PanelOffset);
  currentPanel->SetupClickthroughButton(settings.BlockClickThrough);
}

void ConversationPopup::SetupBackground() {
  if (!backgroundImage) return;
  using enum ConversationDarkenBackground;
  bool isShown = settings.DarkBackground == On;
  if (settings.DarkBackground == Default) isShown = !settings.IgnoreInput && (!line.convo || line.convo->darkenBG);
  if (isShown && isBackgroundShown) return;
  isBackgroundShown = isShown;
  Tween::KillAll(backgroundImage);
  backgroundImage->object->SetActive(isShown);
  backgroundImage->SetAlpha(0);
  if (isShown) Tween::Fade(backgroundImage, backgroundAlpha, .2f)->SetEase(Ease::Linear)->SetDelay(.1f)->SetUnscaled();
}

// Lets the dark background fade out after the popup has closed. TakeOverBackground continues it if another conversation follows:
// otherwise the screen would flash up between them.
void ConversationPopup::DetachBackground() {
  constexpr float fadeDuration = .5f;  // s
  if (!isBackgroundShown || UIScreenManager::IsCovering()) return;
  const Ref<SceneObject> popupContainer = UIPopupManager::Instance()->PopupContainer()->object,
                         background = backgroundImage->object;
  background->SetParent(popupContainer->Parent(), KeptPose::Local);
  background->SetSiblingIndex(popupContainer->SiblingIndex());
  Tween::KillAll(backgroundImage);
  Tween::Fade(backgroundImage, 0, fadeDuration)->SetEase(Ease::InQuad)->SetUnscaled()->OnComplete(Then([background] {
    if (background) background->Destroy();
  }));
  fadingBackground = backgroundImage;
}
void ConversationPopup::TakeOverBackground() {
  if (!isBackgroundShown || !fadingBackground) return;
  Tween::KillAll(backgroundImage);
  backgroundImage->SetAlpha(fadingBackground->Alpha());
  Tween::Fade(backgroundImage, backgroundAlpha, .2f)->SetUnscaled();
  fadingBackground->object->Destroy();
}

void ConversationPopup::OnDimensionsChanged(Kovra::ScreenDimensions, Kovra::ScreenDimensions) {
  if (currentPanel && object->IsActive()) currentPanel->UpdatePosition(settings.PanelOffset);
}

// ---- pointing at an element

void ConversationPopup::PointAtTarget() {
  const bool pointsAtTarget = settings.TutorialSettings && settings.TutorialSettings->IsValid() && !line.IsOf(Kind::Full) && !next;
  if (pointsAtTarget) {
    isConditionMet = false;
    pointRoutine = StartRoutine(WaitAndPoint());
  } else if (currentPanel)  // only the panel for short tutorial texts can let touches pass
    currentPanel->SetupClickthroughButton(settings.BlockClickThrough || panelTemplate != "dialogue/Tutorial");
}

Routine ConversationPopup::WaitAndPoint() {
  while (settings.TutorialSettings->WaitForPointerTrigger && !isPointerTriggered) co_await NextFrame();
  if (currentPanel) currentPanel->KeepClearOf(*settings.TutorialSettings->TutorialTarget);
  pointer->Lift(*settings.TutorialSettings);
}

void ConversationPopup::SetTutorialConditionMet() {
  isConditionMet = true;
  OnNextPressed();
}

// ---- next line

bool ConversationPopup::WaitsForTarget() const {
  const bool pointsAtButton = settings.TutorialSettings && settings.TutorialSettings->ButtonEnabled;
  return pointsAtButton && !isConditionMet && !line.mission && !next;
}
bool ConversationPopup::ReactsToTouches() const { return canvasGroup->BlocksTouches() && !WaitsForTarget(); }

void ConversationPopup::OnNextPressed() {
  if (WaitsForTarget()) return;
  auto& sounds = Data_Audio::sounds();
  if (line.IsOf(Kind::Full) && !next.IsOf(Kind::Full)) sounds.UIMissionNext()->Play();
  else sounds.UISmallClick()->Play();
  const ConversationLine& upcomingLine = next ? next : line;  // after this press
  if (upcomingLine.convo && !upcomingLine.IsOf(Kind::Full) && !upcomingLine.IsOf(Kind::ArrowOnly))
    sounds.UIGameSmallDialogueClose()->Play();
  if (next) ShowNextLine();
  else ClosePopup();
}

void ConversationPopup::ShowNextLine() {
  pointer->Release();
  line = next;
  next = line.Next();
  OpenedFromPreviousConversation = true;
  Setup();
  EnableInput(!settings.IgnoreInput);
}

// ---- animation

void ConversationPopup::AtFirstFrame() {
  UIPopupBase::AtFirstFrame();
  TakeOverBackground();
  PointAtTarget();
}
void ConversationPopup::AnimateIn() {
  if (currentPanel) currentPanel->AnimateIn();
}

void ConversationPopup::AnimateOut() {
  if (currentPanel) currentPanel->AnimateOut(To<&ConversationPopup::OnPopupClosed>(this));
  else OnPopupClosed();
}

void ConversationPopup::OnPopupClosed() {
  if (next) {  // closed before the last line: shows the remaining lines first
    StayOpen();
    return ShowNextLine();
  }
  pointer->Release(isConditionMet);
  UIPopupBase::OnPopupClosed();
}

}  // namespace UI::Popups
