/*
 * Shows the missions button in its locked or open state, plays the unlocking, and leads to the
 * mission board. Initialize sets the state from the profile and moves on to the next character. A
 * click runs a chain of callbacks: update the missions, refresh the gifts, open the board, and,
 * once it has closed, perhaps open another game mode. The spinner stays on through both server
 * calls, so each way out of them has to hide it.
 */
#include "ui/missions/RaceListMissionsButton.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/Character.h"
#include "game/data/sheets/ui/Copy/Misc.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGiftsData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "toolkit/framework/AnimationHelper.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/DynamicHeadline.h"
#include "ui/events/HomeLiveEventsModule.h"
#include "ui/home/HomeScreen.h"
#include "ui/missions/MissionPopup.h"
#include "ui/missions/MissionTextManager.h"
#include "ui/versus/RaceListVersusLeagueItem.h"
#include "ui/versus/RaceListVersusPanel.h"

using namespace engine;

namespace UI::Home {

REGISTER(RaceListMissionsButton);

void RaceListMissionsButton::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(name);
  FIELD(character);
  FIELD(padlock);
  FIELD(lockedOverlay);
  FIELD(padlockLabel);
  FIELD(promises);
  FIELD(rotatingTextManager);
  CALL(OnButtonClicked);
}

void RaceListMissionsButton::AtCreation() {
  UIScreenManager::LanguageChanged.Add<&RaceListMissionsButton::Initialize>(this);
  Storage::User().OnSessionStarted.Add<&RaceListMissionsButton::OnProfileUpdated>(this);
}

void RaceListMissionsButton::OnProfileUpdated() {
  const bool hasPadlockOpened = promises->object->IsSwitchedOn();  // the texts are hidden until the padlock has opened
  if (hasPadlockOpened) rotatingTextManager->UpdateStates();
}

static Row<DStoryCharacter> DefaultCharacter() { return Data_UI::Character().Char_Selvane(); }

// Called each time the tab appears.
void RaceListMissionsButton::Initialize() {
  // Comes first, since it unlocks the button if a reveal was running. SetLocked below then has the
  // last word.
  EndReveal();
  const bool isOpen = UserTutorialData::AreMissionsUnlocked();
  // During the tutorial MissionsPanel, the missions are unlocked, but the padlock stays until PlayUnlockReveal.
  SetLocked(!isOpen || Storage::User().TutorialData().IsTutorialInProgress(Tutorial::MissionsPanel));
  shownCharacter = isOpen ? NextCharacter() : DefaultCharacter();
  character->Bind(shownCharacter);
}

void RaceListMissionsButton::RevealName() {
  // While missions are locked, the flag stays unset, so a later call can still animate the name.
  if (isNameRevealed || !UserTutorialData::AreMissionsUnlocked()) return;
  isNameRevealed = true;
  name->Animate({.delay = .2f, .force = true});
}

// Returns the characters who have open missions for the player.
static std::vector<Row<DStoryCharacter>> CharactersWithMissions() {
  std::vector<Row<DStoryCharacter>> characters;
  for (auto& mission : Storage::User().MissionsData().GetMissions()) {
    // Skips empty entries, claimed missions and those without a dialogue. The null check has to
    // come first, and the next line relies on the dialogue being there.
    const bool hasCharacter = mission && !mission->IsClaimed() && mission->Mission()->dialogue;
    const Row<DStoryCharacter> character = hasCharacter ? mission->Mission()->dialogue->GetCharacter() : nullptr;
    // Keeps the order of first appearance: missions of A, B and A give A, B.
    if (character && !std::ranges::count(characters, character)) characters.push_back(character);
  }
  return characters;
}

// Returns the character to show after the current one.
Row<DStoryCharacter> RaceListMissionsButton::NextCharacter() const {
  const std::vector<Row<DStoryCharacter>> characters = CharactersWithMissions();
  if (characters.empty()) return DefaultCharacter();
  const auto current = std::ranges::find(characters, shownCharacter);
  // Example with A, B, C: after B comes C, and after C comes A. If the shown character has no open
  // mission any more, it starts again at A. The test for end comes first, since current + 1 would
  // be invalid there.
  return current == characters.end() || current + 1 == characters.end() ? characters.front() : *(current + 1);
}

void RaceListMissionsButton::SetLocked(bool isLocked) {
  padlock->object->SetActive(isLocked);
  lockedOverlay->object->SetActive(isLocked);
  padlockLabel->object->SetActive(isLocked);
  // Undoes the fading of PlayUnlockReveal, which leaves both images at 0.
  padlock->SetAlpha(1);
  lockedOverlay->SetAlpha(.6f);
  promises->object->SetActive(!isLocked);
  if (isLocked) rotatingTextManager->ResetUI();
  else rotatingTextManager->UpdateStates();
  padlockLabel->SetText(UICopy::Misc_Tutorial_UnlocksAtRespectPoints()->Vars(UserTutorialData::VersusPointsToUnlockMissions));
}

void RaceListMissionsButton::ShowFloatingLockedMessage() {
  const std::string text = UICopy::Misc_Tutorial_ReachRespectPoints()->Vars(UserTutorialData::VersusPointsToUnlockMissions);
  // Starts lower, since the text rises and would end behind the bar above.
  const Vector2 position = rect.Rect().Center() - Vector2(0, 50);
  AnimationHelper::AnimateFloatingText("MissionButtonLocked", text, rect.ToScreen()(position), &rect);
}

// ---- unlocking

void RaceListMissionsButton::PlayUnlockReveal(float delay) {
  // The missions may be unlocked already, but the animation has to start from a closed padlock.
  SetLocked(true);
  const Ref<engine::RectTransform> lock = &padlock->rect;
  revealSequence = Sequence::Create();
  revealSequence->SetUnscaled();
  revealSequence->AppendInterval(delay);
  revealSequence->AppendCallback(To(this, [] { Data_Audio::sounds().UIModeUnlocked()->Play(); }));
  revealSequence->Append(Tween::ShakePosition(lock, {10, 0, 0}, .5f, {.vibrato = 14}));
  revealSequence->Append(Tween::Scale(lock, 1.8f, .3f)->SetEase(Ease::OutCubic));
  // Join runs this together with the scaling. The longest of the three takes .5 s, so with .5 s of
  // shaking before them, the reveal ends 1 s after the delay.
  revealSequence->Join(Tween::Fade(padlock, 0, .3f));
  revealSequence->Join(Tween::Fade(lockedOverlay, 0, .5f));
  revealSequence->OnComplete(To<&RaceListMissionsButton::EndReveal>(this));
}

// Called at the end of the sequence, but also to cut it short. Without a running reveal it does
// nothing, so a second call has no effect.
void RaceListMissionsButton::EndReveal() {
  if (!revealSequence) return;
  // The member is emptied before Kill, so a nested call would return at once.
  Kill(std::exchange(revealSequence, nullptr));
  padlock->rect.SetLocalScale(1);
  SetLocked(false);
  promises->SetAlpha(0);
  Tween::Fade(promises, 1, .5f)->SetUnscaled();
}

// ---- opening the mission board (MissionPopup)

void RaceListMissionsButton::OnButtonClicked() {
  Data_Common::Tracking().Event_Race()->LogEvent({.action = {"Press"}, .label = {"Missions"}});
  OpenBoard();
}

// Updates missions and gifts first. If the gifts can't be updated, the board shows the old gifts.
void RaceListMissionsButton::OpenBoard() {
  if (!UserTutorialData::AreMissionsUnlocked()) return ShowFloatingLockedMessage();
  Spinner::Show();
  Storage::User().MissionsData().UpdateMissions(To<&RaceListMissionsButton::OnMissionsUpdated>(this));
}
void RaceListMissionsButton::OnMissionsUpdated(Row<DServerCall> item, int error) {
  if (error == ErrorCode::SUCCESS)
    return Storage::User().GiftsData().RefreshFreeGiftsIfRequired(To<&RaceListMissionsButton::OnFreeGiftsUpdated>(this));
  Spinner::Hide();
  ShowUnhandledError(item, error);
}
void RaceListMissionsButton::OnFreeGiftsUpdated(Row<DServerCall>, int) {
  // Hidden before the check, since the spinner would otherwise stay on if the button is gone.
  Spinner::Hide();
  if (IsDestroyed()) return;
  Popups::MissionPopup::ShowMissionsPopup(To<&RaceListMissionsButton::OnMissionPopupClosed>(this));
  Data_Audio::sounds().UIGameSetupSelectPanel()->Play();
}

static void OpenGameMode(const DGameMode& mode, HomeScreen& home) {
  if (mode.GameMode() == eGameMode::Challenge) {
    // Has to be in place before the tab is selected, as it is meant for the moment when the events
    // have loaded.
    home.liveEventsModule()->EventIdToSelectWhenLoaded = mode.id;
    home.SelectTab(MainNavModules::Events);
  }
  if (mode.GameMode() == eGameMode::Versus) {
    const Ref<RaceListVersusPanel> panel = home.object->Get<RaceListVersusPanel>(Scope::Descendants);
    if (panel) panel->GetCurrentVersusLeagueItem()->OnRaceClick();
  }
}

// If the player has chosen a mission in another game mode, opens that mode.
void RaceListMissionsButton::OnMissionPopupClosed(Ref<UIPopupBase>) {
  if (IsDestroyed() || UIScreenManager::Transitioning()) return;
  // Claims on the board may have changed the count and the characters.
  Initialize();
  const Shared<MissionData> mission = Storage::User().ProgressData().currentMission;
  const Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  // Nothing opens without a current mission, for a mission that isn't tied to a mode, or if the
  // current screen isn't the home screen.
  if (mission && mission->HasGameModeRestriction() && home) OpenGameMode(*mission->RestrictedGameMode(), *home);
}

}  // namespace UI::Home
