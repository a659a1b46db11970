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
  const Ref<ConversationPopup> popup = UIPopupManager::CreatePopup<ConversationPopup>(
      UIPopupType::Conversation, {.activateImmediately = activate, .allowDuplicates = line.IsOf(Kind::ArrowOnly)});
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
  if (const auto panel = GetModuleAs<ConversationPopupDarkModule>())
    panel->SetAnchorAlignment(ConversationPopupDarkModule::AnchorAlignment::Default);
}

void ConversationPopup::Begin(
    const ConversationLine& firstLine, const ConversationPopupSettings& newSettings, const Params& params) {
  OnInitialise(To(this, [this, informCaller = newSettings.OnClosed](Ref<UIPopupBase> popup) {
    if (!IsDestroyed()) {
      pointer->Release();  // returns the lifted element to its screen, however the popup was closed
      DetachBackground();
    }
    informCaller(popup);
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

ConversationPopup::PanelType ConversationPopup::PanelForLine() const {
  using enum PanelType;
  if (const auto* dossier = dynamic_cast<const DMissionDialogue*>(line.dialogue.Get()); dossier && !dossier->dossierId.empty())
    return Dossier;
  if (line.dialogue || line.convo->IsDarkPopup()) return Dark;
  if (line.IsOf(Kind::ArrowOnly)) return None;
  if (line.IsOf(Kind::Full)) return Full;
  return line.convo->IsSmallPopup() ? Small : Tutorial;
}

void ConversationPopup::Setup() {
  isConditionMet = true;                   // stays true until PointAtTarget finds a target
  KovraButton::ForceClearPressedButton();  // a finger on the button that opened the popup would block the popup's own
  if (pointRoutine) pointRoutine->Stop();
  SetupPanel();
  SetupBackground();
  const bool takesInput = !settings.IgnoreInput || panelType == PanelType::Dossier;  // a dossier needs its button
  canvasGroup->SetBlocksTouches(takesInput);
  canvasGroup->SetInteractable(takesInput);
  if (settings.IgnoreInput) UIPopupManager::Instance()->SetPopupAsFirst(this);
  BlockFastTaps();
}

void ConversationPopup::BlockFastTaps() {
  constexpr float blockTime = .5f;  // s
  Kill(spamBlockerTimer);
  if (!spamBlocker) return;
  spamBlocker->SetActive(line.convo && !line.convo->IsTutorialPopup() && !line.IsOf(Kind::ArrowOnly));
  spamBlockerTimer = Tween::Delay(blockTime, To(this, [this] { spamBlocker->SetActive(false); }))->SetUnscaled();
}

void ConversationPopup::SetupPanel() {
  const PanelType newType = PanelForLine();
  if (newType != panelType && currentPanel) currentPanel->object->Destroy();
  panelType = newType;
  if (panelType == PanelType::None) return;
  if (!currentPanel) {
    const std::string panelTemplate = "dialogue/" + std::string(EnumNames<PanelType>::Of(panelType));
    currentPanel = Templates::Make(panelTemplate, moduleContainer->object)->Get<ConversationPopupBaseModule>();
    currentPanel->Popup = this;
    currentPanel->SetVisible(true, Transition::Instant);
  }
  currentPanel->ParseData(line, convoParams);
  currentPanel->Reposition(settings.PanelOffset);
}

// ---- the dark background

constexpr float backgroundFadeIn = .2f;  // s

bool ConversationPopup::IsBackgroundWanted() const {
  using enum ConversationDarkenBackground;
  if (settings.DarkBackground != Default) return settings.DarkBackground == On;
  return !settings.IgnoreInput && (!line.convo || line.convo->darkenBG);
}

void ConversationPopup::SetupBackground() {
  if (!backgroundImage) return;
  const bool isShown = IsBackgroundWanted();
  if (isShown && isBackgroundShown) return;  // the background has faded in with an earlier line
  isBackgroundShown = isShown;
  Tween::KillAll(backgroundImage);
  backgroundImage->object->SetActive(isShown);
  backgroundImage->SetAlpha(0);
  constexpr float delay = .1f;  // s
  if (isShown)
    Tween::Fade(backgroundImage, backgroundAlpha, backgroundFadeIn)->SetEase(Ease::Linear)->SetDelay(delay)->SetUnscaled();
}

// Lets the dark background fade out after the popup has closed. If another conversation follows, its background starts with the
// opacity that the old background has reached (TakeOverBackground). Otherwise the screen would flash up between the two
// conversations.
void ConversationPopup::DetachBackground() {
  constexpr float fadeDuration = .5f;                                         // s
  const bool isHidden = !isBackgroundShown || UIScreenManager::IsCovering();  // a loading screen hides everything
  if (isHidden) return;
  const Ref<SceneObject> popupContainer = UIPopupManager::Instance()->PopupContainer()->object;
  const Ref<SceneObject> background = backgroundImage->object;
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
  Tween::Fade(backgroundImage, backgroundAlpha, backgroundFadeIn)->SetUnscaled();
  fadingBackground->object->Destroy();
}

void ConversationPopup::OnDimensionsChanged(Kovra::ScreenDimensions, Kovra::ScreenDimensions) {
  if (currentPanel && object->IsActive()) currentPanel->PlaceAgain(settings.PanelOffset);
}

// ---- pointing at an element

void ConversationPopup::PointAtTarget() {
  const bool pointsAtTarget = settings.TutorialSettings && settings.TutorialSettings->IsValid() && !line.IsOf(Kind::Full) && !next;
  // Without a target, touches beside the panel reach the screen only if it is a Tutorial panel.
  const bool blocksTouches = settings.BlockClickThrough || (!pointsAtTarget && panelType != PanelType::Tutorial);
  if (currentPanel) currentPanel->SetupClickthroughButton(blocksTouches);
  if (!pointsAtTarget) return;
  isConditionMet = false;
  pointRoutine = StartRoutine(WaitAndPoint());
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

// Returns true if only a press of the target continues the conversation. Dialogue of missions just recommends its target.
bool ConversationPopup::WaitsForTarget() const {
  const bool pointsAtButton = settings.TutorialSettings && settings.TutorialSettings->ButtonEnabled;
  return pointsAtButton && !isConditionMet && !line.mission && !next;
}
bool ConversationPopup::ReactsToTouches() const { return canvasGroup->BlocksTouches() && !WaitsForTarget(); }

void ConversationPopup::OnNextPressed() {
  if (WaitsForTarget()) return;
  PlayNextSound();
  if (next) ShowNextLine();
  else ClosePopup();
}

void ConversationPopup::PlayNextSound() const {
  auto& sounds = Data_Audio::sounds();
  const bool endsFullScreenScene = line.IsOf(Kind::Full) && !next.IsOf(Kind::Full);
  if (endsFullScreenScene) sounds.UIMissionNext()->Play();
  else sounds.UISmallClick()->Play();

  // Small panels have a sound of their own, both when they close and when their text changes.
  const ConversationLine& panelLine = next ? next : line;
  const bool isInSmallPanel = panelLine.convo && !panelLine.IsOf(Kind::Full) && !panelLine.IsOf(Kind::ArrowOnly);
  if (isInSmallPanel) sounds.UIGameSmallDialogueClose()->Play();
}

void ConversationPopup::ShowNextLine() {
  pointer->Release();
  line = next;
  next = line.Next();
  OpenedFromPreviousConversation = true;
  Setup();
  if (currentPanel) currentPanel->AnimateIn_Short();
  PointAtTarget();
  EnableInput(!settings.IgnoreInput);
}

// ---- animation

void ConversationPopup::AtFirstFrame() {
  UIPopupBase::AtFirstFrame();
  TakeOverBackground();
  PointAtTarget();  // has to wait for the first frame, since the panel has no layout before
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
  if (isConditionMet) pointer->ReleaseAndClick();
  else pointer->Release();
  UIPopupBase::OnPopupClosed();
}

}  // namespace UI::Popups
