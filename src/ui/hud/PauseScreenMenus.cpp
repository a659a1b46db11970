/*
 * Opens and closes pages of the pause screen and decides which buttons and controls they offer.
 * mOpen guards Open and Close, so a repeated call changes nothing and raises no second event. The
 * main page depends on the race and the player's progress, the controls page on the lessons passed
 * so far. These conditions are read in OnOpen and RefreshSettings; a later change shows only after
 * the next call.
 */
#include "ui/hud/PauseScreenMenus.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/tutorials/TutorialSystem.h"
#include "game/race/track/LevelController.h"
#include "ui/hud/PauseScreenModule.h"
#include "ui/settings/SettingsUI.h"

using namespace engine;

namespace UI {

REGISTER(PauseScreenMenuMain);
REGISTER(PauseScreenMenuControls);
REGISTER(PauseScreenMenuSound);

void PauseScreenMenu::Open() {
  if (mOpen) return;
  mOpen = true;
  // Runs while the object is still inactive, so the page appears with its buttons already set.
  // Opened follows last, when the page is active.
  OnOpen();
  object->SetActive(true);
  Opened(this);
}

void PauseScreenMenu::Close() {
  if (!mOpen) return;
  mOpen = false;
  object->SetActive(false);
  Closed(this);
}

void PauseScreenMenuMain::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_RestartButton);
  FIELD(m_QuitButton);
}

void PauseScreenMenuMain::OnOpen() {
  m_RestartButton->object->SetActive(CanRestartRace());
  m_QuitButton->object->SetActive(CanQuitRace());
}

// Restarting requires this too: until the training is completed, neither button is shown. After
// it, a Versus race offers only the quit button.
bool PauseScreenMenuMain::CanQuitRace() const {
  const Ref<::UI::PauseScreenModule> module = Data();
  return module && module->CurrentRace() && Storage::User().TutorialData().IsTutorialCompleted(Tutorial::Training);
}

bool PauseScreenMenuMain::CanRestartRace() const {
  return CanQuitRace() && Storage::User().ProgressData().eGameMode != eGameMode::Versus;
}

void PauseScreenMenuControls::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_SettingsUI);
  FIELD(m_SteerControlGroup);
  FIELD(m_BoostControlGroup);
  FIELD(m_Keys);
}

// The lessons of the first tutorial race; null in other races.
static Ref<TutorialSystem> FirstLessons() {
  const Row<DRace> race = GameEngine::currentRace;
  const Ref<GameEngine> controller = GameEngine::InstanceOrDefault();
  // If one of these is missing, there are no lessons to wait for, and RefreshSettings leaves both
  // groups usable.
  if (!race || !race->IsFirstTutorialRace() || !controller || !controller->Level()) return nullptr;
  return controller->Level()->object->Get<TutorialSystem>();
}

// A locked group stays visible at half opacity but takes no input.
static void SetUsable(Ref<CanvasGroup> group, bool isUsable) {
  group->SetAlpha(isUsable ? 1 : .5f);
  group->SetInteractable(isUsable);
  group->SetBlocksTouches(isUsable);
}

void PauseScreenMenuControls::RefreshSettings() {
  const Ref<TutorialSystem> lessons = FirstLessons();
  // During the first lessons, only controls that were taught already can be changed.
  SetUsable(m_SteerControlGroup, !lessons || lessons->DidPassFirstSteerTest());
  // Each group has its own test: a player who passed the steering test but not the boost test can
  // change the steering, while the boost group stays dimmed.
  SetUsable(m_BoostControlGroup, !lessons || lessons->DidPassBoostTest());
  m_Keys->SetActive(Input::UsesKeyboard());
  m_SettingsUI->Refresh();
}

void PauseScreenMenuSound::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_SettingsUI);
}

void PauseScreenMenuSound::RefreshSettings() { m_SettingsUI->Refresh(); }

}  // namespace UI
