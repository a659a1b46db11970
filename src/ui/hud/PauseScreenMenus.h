#pragma once
#include "toolkit/widgets/DataBinderBehaviour.h"
#include "toolkit/widgets/KovraButton.h"

namespace UI {

namespace Settings {
class SettingsUI;
}
class PauseScreenModule;

// A page of the pause menu. PauseScreenModule binds itself to all pages when it is created, and opens one at a time.
class PauseScreenMenu : public DataBinderBehaviour<engine::Ref<PauseScreenModule>> {
 public:
  void Open();
  void Close();

  // ---- not used by the game yet
  engine::Ref<::UI::PauseScreenModule> PauseScreenModule() const { return Data(); }
  engine::Event<engine::Ref<PauseScreenMenu>> Opened;
  engine::Event<engine::Ref<PauseScreenMenu>> Closed;
  bool IsOpen() const { return mOpen; }

 protected:
  virtual void OnOpen() {}

 private:
  bool mOpen = false;
};

// The main page: resume, settings, restart and quit.
class PauseScreenMenuMain : public PauseScreenMenu {
 public:
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;

 private:
  bool CanQuitRace() const;     // false until the training is completed
  bool CanRestartRace() const;  // false until the training is completed, and in versus races, where a restart would undo a result
  engine::Ref<KovraButton> m_RestartButton;
  engine::Ref<KovraButton> m_QuitButton;
};

// The page for steering and boost controls. In the very first race, only controls that have been taught can be changed.
class PauseScreenMenuControls : public PauseScreenMenu {
 public:
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override { RefreshSettings(); }

 private:
  void RefreshSettings();
  engine::Ref<Settings::SettingsUI> m_SettingsUI;
  engine::Ref<engine::CanvasGroup> m_SteerControlGroup;
  engine::Ref<engine::CanvasGroup> m_BoostControlGroup;
  engine::Ref<engine::SceneObject> m_Keys;  // list of keys, for keyboard players
};

// The page for the volume of music and effects.
class PauseScreenMenuSound : public PauseScreenMenu {
 public:
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override { RefreshSettings(); }

 private:
  void RefreshSettings();
  engine::Ref<Settings::SettingsUI> m_SettingsUI;
};

}  // namespace UI
