#pragma once
#include <memory>
#include <string>
#include <vector>
#include "engine/interface/DeveloperPanel.h"
#include "tools/tester/EngineTestPanel.h"

namespace KovraEngine {

class EngineTestController;
class EngineTestGamePanel;

// The window of the track tester, in which races are configured, saved and started. The window edits a copy of the profile. During
// a race, a panel with information about the race replaces it.
//   EngineTestSetupPanel   a section for each module of the profile; Play, Save, Load
//   EngineTestPickPanels   selection of cars, races, levels, track pieces and rivals
//   EngineTestGamePanel    during the race
class EngineTestUI : public engine::DeveloperPanel {
 public:
  void Setup(engine::Ref<EngineTestController> controller, const EngineTestProfile& profile, const std::string& name);

  void PlayGame();   // starts the race of the profile
  void ResetGame();  // restarts the running race
  void TogglePause();
  void StopGame();

  engine::Shared<EngineTestProfile> Profile() const { return profile; }
  const std::string& Name() const { return name; }  // name of the profile

  // ---- pages
  void ShowSetup();                                            // the first page
  template <class T> void SetPanel() { Show(GetPanel<T>()); }  // shows the page of that class
  template <class T> T& GetPanel() const {
    for (auto& panel : panels)
      if (T* found = dynamic_cast<T*>(panel.get())) return *found;
    throw std::logic_error("the tester has no such page");
  }

  // ---- called by the engine
  void Draw() override;
  void AtDisable() override;

 private:
  enum class Mode { Window, Loading, Game };  // Game: only the panel of the running race is visible
  void SetMode(Mode newMode);
  void Show(EngineTestPanel& panel) {
    current = &panel;
    panel.OnShow();
  }

  engine::Routine LoadRace(engine::Routine loading);        // loading: starts or restarts the race
  void ValidateRaceLoaded(const std::string& thrownError);  // shows the race, or the window with an error
  static void Resume();                                     // resumes a paused race, and closes its pause menu
  static void CloseMenus();  // closes the pause menu and all popups, including the offer to continue after a wreck

  engine::Ref<EngineTestController> controller;
  engine::Shared<EngineTestProfile> profile;
  engine::Ref<EngineTestGamePanel> gameUI;  // replaces the pages during the race
  std::string name;
  std::string error;  // why the last race didn't start; "" once the user has confirmed it
  std::vector<std::unique_ptr<EngineTestPanel>> panels;
  EngineTestPanel* current = nullptr;  // the page that is shown
  Mode mode = Mode::Window;
};

}  // namespace KovraEngine
