/*
 * Runs the pause menu, its header and the pause button on the HUD. The module keeps one active
 * page, and OpenMenu closes the old page before it opens the new one. Pages are activated and
 * bound at creation, and the first frame opens the main page; later openings do this in OnOpen,
 * after the header is bound to the current race. The race commands go to the game screen, while
 * the button toggles the pause in GameEngine and redraws its icon when the engine's state changes.
 */
#include "ui/hud/PauseScreenModule.h"
#include "engine/core/Register.h"
#include "game/data/races/RaceModeName.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/session/GameEngine.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/hud/GameScreen.h"
#include "ui/hud/PauseScreenMenus.h"
#include "ui/hud/RaceTracking.h"

using namespace engine;

namespace UI {

REGISTER(PauseScreenModule);
REGISTER(PauseScreenHeader);
REGISTER(HUDPauseButton);

// ---- header

void PauseScreenHeader::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_RaceTypeIcon);
  FIELD(m_NameContainer);
  FIELD(m_RaceTypeText);
  FIELD(m_MissionObjectiveText);
}

void PauseScreenHeader::UpdateView() {
  const Row<DRace> race = Data();
  m_RaceTypeText->SetText(RaceModeName(race->raceMode));
  // Laid out after the text is set, so that the container fits the new name.
  LayOutAll(m_NameContainer);
  m_MissionObjectiveText->SetText(DRace::GetRaceObjectiveText(race));
  // The enum name of the mode doubles as its sprite name in race/; a mode without a sprite shows
  // the fallback.
  const std::string icon(EnumNames<DRace::eRaceMode>::Of(race->raceMode));
  m_RaceTypeIcon->SetSprite(Assets::LoadSprite({"race/"}, icon, /*fallback=*/"race/RaceAI"));
}

// ---- the menu

void PauseScreenModule::Declare(Declaration& d) {
  UIModule::Declare(d);
  FIELD(m_Header);
  FIELD(m_MainMenu);
  FIELD(m_SubMenus);
  CALL(OpenMenu);
  CALL(ResumeRace);
  CALL(RestartRace);
  CALL(QuitRace);
}

void PauseScreenModule::AtCreation() {
  UIModule::AtCreation();
  for (auto& menu : m_SubMenus) {
    menu->object->SetActive(true);  // creates its widgets; AtFirstFrame deactivates the page again
    menu->Bind(this);
  }
}

void PauseScreenModule::AtFirstFrame() {
  mStarted = true;
  OpenMainMenu();
}

void PauseScreenModule::OnOpen() {
  UIModule::OnOpen();
  mCurrentRace = Storage::User().ProgressData().currentRace;
  m_Header->Bind(mCurrentRace);
  if (mStarted) OpenMainMenu();  // otherwise AtFirstFrame does that
}

// Closes all pages. There is no active page afterwards, so OpenMenu plays no sound for leaving it.
void PauseScreenModule::HideAllSubMenus() {
  for (auto& menu : m_SubMenus) {
    if (menu == mActiveMenu) mActiveMenu = nullptr;
    menu->Close();
    menu->object->SetActive(false);  // a page may be active without having been opened
  }
}

void PauseScreenModule::OpenMainMenu() {
  HideAllSubMenus();
  OpenMenu(m_MainMenu);
}

void PauseScreenModule::OpenMenu(Ref<PauseScreenMenu> menu) {
  // Only a change from one page to another makes a sound: going from the main page to the controls
  // plays the opening one, and the way back plays the closing one.
  if (mActiveMenu && menu != mActiveMenu) {
    const bool closesSubMenu = menu == m_MainMenu;
    if (closesSubMenu) Data_Audio::sounds().UIFlyoutMenuClose()->Play();
    else Data_Audio::sounds().UIFlyoutMenuOpen()->Play();
  }
  // Passing the page that is already open closes and reopens it silently.
  if (mActiveMenu) mActiveMenu->Close();
  mActiveMenu = menu;
  if (menu) menu->Open();
}

std::string PauseScreenModule::ActivePageName() const {
  // A hidden menu counts as having no page, so GoBack returns false then too.
  return IsVisible() && mActiveMenu && mActiveMenu != m_MainMenu ? mActiveMenu->object->name : "";
}

bool PauseScreenModule::GoBack() {
  if (ActivePageName().empty()) return false;
  OpenMenu(m_MainMenu);
  return true;
}

static Ref<GameScreen> RaceScreen() { return UIScreenManager::GetScreen<GameScreen>(UIScreenType::Game); }

void PauseScreenModule::ResumeRace() {
  RaceTracking::Log({"Pause"}, {"Resume"}, RaceTracking::RaceLabels());
  if (const auto screen = RaceScreen()) screen->HidePauseMenu();
}

void PauseScreenModule::RestartRace() {
  if (const auto screen = RaceScreen()) screen->RestartRace();
}

void PauseScreenModule::QuitRace() {
  RaceTracking::Log({"Pause"}, {"Quit"}, RaceTracking::RaceLabels());
  if (const auto screen = RaceScreen()) screen->ReturnToMenu();
}

// ---- the button on the HUD

void HUDPauseButton::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(icon);
  FIELD(m_SpriteOff);
  FIELD(m_SpriteOn);
}

void HUDPauseButton::AtCreation() {
  mButton = object->Get<KovraButton>(Scope::Ancestors);
  mButton->onClick.Add<&HUDPauseButton::OnClickButton>(this);
  GameEvents::EngineStateChanged.Add<&HUDPauseButton::OnStateChanged>(this);
}

void HUDPauseButton::AtDestruction() {
  GameEvents::EngineStateChanged.Remove<&HUDPauseButton::OnStateChanged>(this);
  // The button was looked up among the ancestors, and may be gone before this component is.
  if (mButton) mButton->onClick.Remove<&HUDPauseButton::OnClickButton>(this);
}

void HUDPauseButton::UpdateIcon() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  // Without a race, the icon is the one for a running race.
  icon->SetSprite(race && race->EngineState() == ENGINESTATE::paused ? m_SpriteOn : m_SpriteOff);
}

// Only a preview: AtPointerUp restores the icon of the real state, even if the press doesn't end
// in a click.
void HUDPauseButton::AtPointerDown(PointerEvent&) { icon->SetSprite(m_SpriteOn); }

void HUDPauseButton::OnClickButton() {
  if (const Ref<GameEngine> race = GameEngine::InstanceOrDefault()) race->togglePause();
}

}  // namespace UI
