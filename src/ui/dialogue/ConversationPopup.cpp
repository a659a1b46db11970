/*
 * Runs a conversation of one or more lines in a single popup, which can end by pointing at an
 * element for the player to press. Begin stores the settings and the first line, and ShowLine then
 * builds the panel and the input state for the current line. Touches and pointing are set up
 * afterwards: by AtFirstFrame for the first line, by ShowNextLine for later ones. OnNextPressed
 * advances or closes the popup, and a close before the last line advances too. The methods share
 * `line`, `next` and isConditionMet, which is false while a press of the target is awaited.
 */
#include "ui/dialogue/ConversationPopup.h"
#include "engine/core/Register.h"
#include "engine/interface/Template.h"
#include "game/data/missions/DMissionDialogue.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/race/session/GameEvents.h"
#include "toolkit/framework/UIPopupManager.h"
#include "ui/dialogue/ConversationPopupDarkModule.h"

using namespace engine;

namespace UI::Popups {

REGISTER(ConversationPopup);

using Kind = DConvoData::eConversationType;

void ConversationPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(moduleContainer);
  OPTIONAL(backgroundImage);
  // May be null, in which case BlockFastTaps leaves taps unblocked.
  OPTIONAL(spamBlocker);
  FIELD(backgroundAlpha);
}

void ConversationPopup::AtCreation() {
  UIPopupBase::AtCreation();
  pointer = object->Get<TargetPointer>();
  pointer->Pressed.Add<&ConversationPopup::SetTutorialConditionMet>(this);
  GameEvents::EngineStateChanged.Add<&ConversationPopup::OnEngineStateChanged>(this);
  Kovra::DeviceScreen::ScreenDimensionsChanged.Add<&ConversationPopup::OnDimensionsChanged>(this);
}

// ---- creation

Ref<ConversationPopup> ConversationPopup::ShowFingerPopup(
    Ref<engine::RectTransform> tutorialTarget, const FingerPopupSettings& fingerSettings) {
  auto& rows = Data_UI::TutorialPopup();
  // IsFingerOnly recognises a finger popup by these two rows, so a further row used here has to be
  // added there as well.
  const Row<DConvoData> line = fingerSettings.darkenBG ? rows.Tutorial_FingerOnly_Dark() : rows.Tutorial_FingerOnly();
  ConversationPopupSettings settings;
  settings.OnClosed = fingerSettings.closed;
  settings.TutorialSettings = {.TutorialTarget = tutorialTarget,
      .PointerTarget = fingerSettings.fingerTarget,
      .PointerOffset = fingerSettings.fingerOffset,
      .ShowPointer = true,
      .ButtonEnabled = true};
  return Create(line, settings, /*params=*/{}, Opening::AtOnce);
}

void ConversationPopup::CloseFingerPopup() {
  if (const Ref<UIPopupManager> manager = UIPopupManager::InstanceOrDefault())
    manager->CloseReplaceablePopups(UIPopupType::Conversation);
}

// A line of mission dialogue can have no `convo`, so that is checked before the rows are compared.
bool ConversationPopup::IsFingerOnly() const {
  auto& rows = Data_UI::TutorialPopup();
  return line.convo && (line.convo == rows.Tutorial_FingerOnly() || line.convo == rows.Tutorial_FingerOnly_Dark());
}

Ref<ConversationPopup> ConversationPopup::Create(
    const ConversationLine& line, const ConversationPopupSettings& settings, const Params& params, Opening opening) {
  // Only a line with just an arrow may open while another popup of this type exists.
  const Ref<ConversationPopup> popup = UIPopupManager::CreatePopup<ConversationPopup>(UIPopupType::Conversation,
      {.activateImmediately = opening == Opening::AtOnce, .allowDuplicates = line.IsOf(Kind::ArrowOnly)});
  if (!popup) return CouldNotCreatePopup(settings.OnClosed);
  popup->Begin(line, settings, params);
  return popup;
}

void ConversationPopup::OpenWith(const std::any& argument, ClosedCallback closed) {
  const auto* showcase = std::any_cast<ShowcaseLine>(&argument);
  // The pointer form of any_cast above gives null for another type, but this form throws
  // std::bad_any_cast. The argument therefore has to be a ShowcaseLine or a ConversationLine.
  if (!showcase) return Begin(std::any_cast<ConversationLine>(argument), {.OnClosed = std::move(closed)}, /*params=*/{});

  const ConversationPopupSettings showcaseSettings{.DarkBackground = ConversationDarkenBackground::Off,
      .ButtonRule = ConversationButtonRule::OnlyIfMultiConvo,
      .OnClosed = std::move(closed)};
  Begin(showcase->line, showcaseSettings, showcase->params);
  // Has to follow Begin, which creates the panel. The result is null if the line uses another kind
  // of panel.
  if (const auto panel = GetModuleAs<ConversationPopupDarkModule>())
    panel->SetAnchorAlignment(ConversationPopupDarkModule::AnchorAlignment::Default);
}

void ConversationPopup::Begin(
    const ConversationLine& firstLine, const ConversationPopupSettings& newSettings, const Params& params) {
  settings = newSettings;
  // Moves the callback out of the stored settings, so that only the closure below holds it. The
  // caller is informed even if the popup has been destroyed by then; just the cleanup of the
  // pointer and background is skipped.
  const ClosedCallback informCaller = std::exchange(settings.OnClosed, nullptr);
  OnInitialise(To(this, [this, informCaller](Ref<UIPopupBase> popup) {
    if (!IsDestroyed()) {
      pointer->Release();  // returns the lifted element to its screen, however the popup was closed
      DetachBackground();
    }
    informCaller(popup);
  }));
  SetAllowModalClickToClose(settings.AllowModalClickToClose);

  ButtonRule = settings.ButtonRule;
  convoParams = params;
  line = firstLine;
  // `next` stays one line ahead of `line`. When it is empty, the current line is the last, which
  // decides about pointing, sounds and closing.
  next = line.Next();
  ShowLine();
}

// ---- the current line

void ConversationPopup::ShowLine() {
  isConditionMet = true;                   // stays true until StartPointing finds a target
  KovraButton::ForceClearPressedButton();  // a finger on the button that opened the popup would block the popup's own
  if (pointRoutine) pointRoutine->Stop();
  SetupPanel();
  SetupBackground();

  // Reads panelType, so SetupPanel has to run before this.
  const bool takesInput = !settings.IgnoreInput || panelType == PanelType::Dossier;  // a dossier needs its button
  canvasGroup->SetBlocksTouches(takesInput);
  canvasGroup->SetInteractable(takesInput);
  if (settings.IgnoreInput) UIPopupManager::Instance()->SetPopupAsFirst(this);
  BlockFastTaps();
}

// The order of the checks matters. A dossier line also has dialogue, so it would become Dark if it
// weren't tested first. The later checks use `convo` without a null check, which works because
// lines with dialogue have returned by then.
ConversationPopup::PanelType ConversationPopup::PanelForLine() const {
  using enum PanelType;
  const auto* missionLine = dynamic_cast<const DMissionDialogue*>(line.dialogue.Get());
  if (missionLine && !missionLine->dossierId.empty()) return Dossier;
  if (line.dialogue || line.convo->IsDarkPopup()) return Dark;
  if (line.IsOf(Kind::ArrowOnly)) return None;
  if (line.IsOf(Kind::Full)) return Full;
  return line.convo->IsSmallPopup() ? Small : Tutorial;
}

void ConversationPopup::SetupPanel() {
  const PanelType newType = PanelForLine();
  // Lines of the same type reuse the panel and only replace its data. After a change of type, the
  // destroyed panel has to read as null below, or no new one would be made.
  if (newType != panelType && currentPanel) currentPanel->object->Destroy();
  panelType = newType;
  if (panelType == PanelType::None) return;

  if (!currentPanel) {
    // The enumerator's name is part of the template's path: Dark loads "dialogue/Dark". Renaming
    // one means renaming its template.
    const std::string panelTemplate = "dialogue/" + std::string(EnumNames<PanelType>::Of(panelType));
    currentPanel = Templates::Make(panelTemplate, moduleContainer->object)->Get<ConversationPopupBaseModule>();
    currentPanel->Popup = this;
    currentPanel->SetVisible(true, Transition::Instant);
  }
  currentPanel->ParseData(line, convoParams);
  currentPanel->Reposition(settings.PanelOffset);
}

void ConversationPopup::BlockFastTaps() {
  // Without this, the timer of the previous line could end the new block early: if a line appeared
  // 0.3 s after the last one, its taps would be blocked for only 0.2 s.
  Kill(spamBlockerTimer);
  if (!spamBlocker) return;
  const bool isBlocked = line.convo && !line.convo->IsTutorialPopup() && !line.IsOf(Kind::ArrowOnly);
  spamBlocker->SetActive(isBlocked);
  if (!isBlocked) return;
  constexpr float blockTime = .5f;  // s
  spamBlockerTimer = Tween::Delay(blockTime, To(this, [this] { spamBlocker->SetActive(false); }))->SetUnscaled();
}

void ConversationPopup::OnNextPressed() {
  // While the target is awaited, presses elsewhere do nothing. A press of the target gets through
  // because SetTutorialConditionMet sets the condition first.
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

  // Panels that don't fill the screen add a sound of their own, both when they close and when their text changes.
  const ConversationLine& panelLine = next ? next : line;
  // For example, going from a full-screen line to a small panel plays UIMissionNext and this
  // sound, while going from a small panel to a full-screen line plays only the click. On the last
  // line, the closing panel itself decides.
  const bool isInPanel = panelLine.convo && !panelLine.IsOf(Kind::Full) && !panelLine.IsOf(Kind::ArrowOnly);
  if (isInPanel) sounds.UIGameSmallDialogueClose()->Play();
}

// AtFirstFrame doesn't run again for later lines, so its steps for touches and pointing are
// repeated here. StartPointing has to come after ShowLine, which would otherwise set
// isConditionMet back to true.
void ConversationPopup::ShowNextLine() {
  pointer->Release();
  line = next;
  next = line.Next();
  OpenedFromPreviousConversation = true;
  ShowLine();
  if (currentPanel) currentPanel->AnimateIn_Short();
  SetupTouches();
  StartPointing();
}

// ---- the element that the popup points at

// Returns true if this line points at the target. Only the last line does, and full-screen scenes never do.
bool ConversationPopup::PointsAtTarget() const {
  return settings.TutorialSettings && settings.TutorialSettings->IsValid() && !line.IsOf(Kind::Full) && !next;
}

// Returns true if only a press of the target continues the conversation. Dialogue of missions just recommends its target.
bool ConversationPopup::WaitsForTarget() const {
  const bool pointsAtButton = settings.TutorialSettings && settings.TutorialSettings->ButtonEnabled;
  // Earlier lines advance with ordinary presses even if the settings name a target, since `next`
  // isn't empty yet.
  return pointsAtButton && !isConditionMet && !line.mission && !next;
}
bool ConversationPopup::ReactsToTouches() const { return canvasGroup->BlocksTouches() && !WaitsForTarget(); }

// Determines whether the panel takes touches.
void ConversationPopup::SetupTouches() {
  if (!currentPanel) return;
  const bool enablesItself = panelType == PanelType::Tutorial;  // once its button is revealed
  // With a target on the last line, the argument is false, so that touches can reach the target.
  // Without one, a Dark panel gets true. BlockClickThrough makes it true in both cases.
  currentPanel->SetupClickthroughButton(settings.BlockClickThrough || !(PointsAtTarget() || enablesItself));
}

void ConversationPopup::StartPointing() {
  if (!PointsAtTarget()) return;
  // Set before the routine starts, so a target with a button already holds up the conversation
  // while the routine waits for its trigger.
  isConditionMet = false;
  pointRoutine = StartRoutine(WaitAndPoint());
}

// Checks the trigger once per frame, and goes straight on if the settings don't ask for one.
Routine ConversationPopup::WaitAndPoint() {
  while (settings.TutorialSettings->WaitForPointerTrigger && !isPointerTriggered) co_await NextFrame();
  if (currentPanel) currentPanel->KeepClearOf(*settings.TutorialSettings->TutorialTarget);
  pointer->Lift(*settings.TutorialSettings);
}

void ConversationPopup::SetTutorialConditionMet() {
  isConditionMet = true;
  OnNextPressed();
}

// ---- opening and closing

void ConversationPopup::AtFirstFrame() {
  UIPopupBase::AtFirstFrame();
  TakeOverBackground();
  SetupTouches();
  StartPointing();  // has to wait for the first frame, since the panel has no layout before
}

void ConversationPopup::AnimateIn() {
  if (currentPanel) currentPanel->AnimateIn();
}

// OnPopupClosed runs once the panel has finished its animation, or immediately for a line without
// a panel.
void ConversationPopup::AnimateOut() {
  if (currentPanel) currentPanel->AnimateOut(To<&ConversationPopup::OnPopupClosed>(this));
  else OnPopupClosed();
}

void ConversationPopup::OnPopupClosed() {
  // Each close advances by one line: with three lines, closing the first shows the second, and
  // only a close on the third gets past this block.
  if (next) {  // closed before the last line: shows the remaining lines first
    StayOpen();
    return ShowNextLine();
  }
  // The click reaches the target only now, after the popup has animated out. If the popup is
  // closed before the target was pressed, the target is released without a click.
  if (isConditionMet) pointer->ReleaseAndClick();
  else pointer->Release();
  UIPopupBase::OnPopupClosed();
}

// ---- changes of race and screen

// Hides the popup while the pause menu is open.
void ConversationPopup::OnEngineStateChanged(const EngineStateEvent& event) {
  // Scaling to zero leaves the object active, so the conversation keeps its state, and
  // OnDimensionsChanged still adapts the panel during a pause. Any state other than paused
  // restores the full size.
  const float scale = event.newState == ENGINESTATE::paused ? 0 : 1;
  RectTransform()->SetLocalScale(Vector3(scale, scale, 1));
}

void ConversationPopup::OnDimensionsChanged(Kovra::ScreenDimensions, Kovra::ScreenDimensions) {
  if (currentPanel && object->IsActive()) currentPanel->AdaptToScreen(settings.PanelOffset);
}

}  // namespace UI::Popups
