#pragma once
#include <string>
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/core/Pointers.h"
#include "game/race/session/GameEvents.h"
#include "toolkit/framework/UIModule.h"
#include "toolkit/widgets/DataBinderBehaviour.h"
#include "toolkit/widgets/KovraButton.h"

class DRace;

namespace UI {

class PauseScreenMenu;
class PauseScreenMenuMain;

// Shows the mode and the objective of the paused race.
class PauseScreenHeader : public DataBinderBehaviour<engine::Row<DRace>> {
 public:
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(engine::Row<DRace>) override { UpdateView(); }

 private:
  void UpdateView();
  engine::Ref<engine::Image> m_RaceTypeIcon;
  engine::Ref<engine::RectTransform> m_NameContainer;
  engine::Ref<engine::TextLabel> m_RaceTypeText;
  engine::Ref<engine::TextLabel> m_MissionObjectiveText;
};

// The pause menu over the race. It always opens with its main page.
class PauseScreenModule : public UIModule {
 public:
  engine::Row<DRace> CurrentRace() const { return mCurrentRace; }  // set when the menu opens
  void OpenMenu(engine::Ref<PauseScreenMenu> menu);                // replaces the open page; null only closes it
  std::string ActivePageName() const;                              // "" for the main page or none
  bool GoBack();  // returns from a page to the main page; false if that is open already
  void ResumeRace();
  void RestartRace();
  void QuitRace();

  void AtCreation() override;
  void AtFirstFrame() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;

 private:
  void HideAllSubMenus();
  void OpenMainMenu();
  bool mStarted = false;  // false until the first frame, which opens the main page itself
  engine::Ref<PauseScreenMenu> mActiveMenu;
  engine::Row<DRace> mCurrentRace;
  engine::Ref<PauseScreenHeader> m_Header;
  engine::Ref<PauseScreenMenuMain> m_MainMenu;
  std::vector<engine::Ref<PauseScreenMenu>> m_SubMenus;  // all pages, including the main one
};

// Component of the HUD's pause button, which pauses the race or resumes it. Its icon shows which.
class HUDPauseButton : public engine::Component, public engine::PointerDown, public engine::PointerUp {
 public:
  void AtPointerDown(engine::PointerEvent&) override;
  void AtPointerUp(engine::PointerEvent&) override { UpdateIcon(); }
  void AtCreation() override;
  void AtEnable() override { UpdateIcon(); }
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void OnClickButton();
  void OnStateChanged(const EngineStateEvent&) { UpdateIcon(); }
  void UpdateIcon();
  engine::Ref<KovraButton> mButton;
  engine::Ref<engine::Image> icon;
  engine::SpriteName m_SpriteOff = "control/pause";  // while the race runs
  engine::SpriteName m_SpriteOn = "control/play";    // while the race is paused, or the button is pressed
};

}  // namespace UI
