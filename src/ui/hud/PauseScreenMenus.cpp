#include "ui/hud/PauseScreenMenus.h"
#include "engine/core/Register.h"
#include "profile/UserData.h"
#include "ui/hud/PauseScreenModule.h"

using namespace engine;

namespace UI {

REGISTER(PauseScreenMenuMain);

void PauseScreenMenu::Open() {
  if (std::exchange(mOpen, true)) return;
  OnOpen();
  object->SetActive(true);
  Opened(this);
}
void PauseScreenMenu::Close() {
  if (!std::exchange(mOpen, false)) return;
  OnClose();
  object->SetActive(false);
  Closed(this);
}
void PauseScreenMenu::OnDestroyed() {
  Close();
  Opened.RemoveAll(), Closed.RemoveAll();
}

void PauseScreenMenuMain::Declare(Declaration& d) { Component::Declare(d); FIELD(m_QuitButton); }
void PauseScreenMenuMain::OnOpen() { m_QuitButton->object->SetActive(CanQuitRace()); }
bool PauseScreenMenuMain::CanQuitRace() const {
  const auto module = PauseScreenModule();
  return module && module->CurrentRace() && Storage::User().TutorialData().IsTutorialCompleted(Tutorial::Training);
}

}  // namespace UI
