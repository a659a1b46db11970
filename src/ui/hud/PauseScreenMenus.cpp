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
  OnOpen();
  object->SetActive(true);
  Opened(this);
}

void PauseScreenMenu::Close() {
  if (!mOpen) return;
  mOpen = false;
  OnClose();
  object->SetActive(false);
  Closed(this);
}

void PauseScreenMenu::OnDestroyed() {
  Close();
  Opened.RemoveAll();
  Closed.RemoveAll();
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

bool PauseScreenMenuMain::CanQuitRace() const {
  const auto module = PauseScreenModule();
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

void PauseScreenMenuControls::OnAwake() { m_SettingsUI->object->SetActive(true); }

void PauseScreenMenuControls::RefreshSettings() {
  mSteerControlEnabled = mBoostControlEnabled = true;
  const Row<DRace> race = GameEngine::currentRace;
  if (race && race->IsFirstTutorialRace() && GameEngine::IsInstantiated() && GameEngine::Instance()->Level())
    if (const auto lessons = GameEngine::Instance()->Level()->object->Get<TutorialSystem>()) {
      mSteerControlEnabled = lessons->DidPassFirstSteerTest();
      mBoostControlEnabled = lessons->DidPassBoostTest();
    }
  for (auto [group, isEnabled] :
      {std::pair(m_SteerControlGroup, mSteerControlEnabled), {m_BoostControlGroup, mBoostControlEnabled}}) {
    group->SetAlpha(isEnabled ? 1 : .5f);
    group->SetInteractable(isEnabled);
    group->SetBlocksTouches(isEnabled);
  }
  m_Keys->SetActive(Input::UsesKeyboard());
  m_SettingsUI->Refresh();
}

void PauseScreenMenuSound::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_SettingsUI);
}

void PauseScreenMenuSound::OnAwake() { m_SettingsUI->object->SetActive(true); }
void PauseScreenMenuSound::RefreshSettings() { m_SettingsUI->Refresh(); }

}  // namespace UI
