#pragma once
#include "toolkit/widgets/DataBinderBehaviour.h"
#include "toolkit/widgets/KovraButton.h"

namespace UI {

namespace Settings {
class SettingsUI;
}
class PauseScreenModule;

// A page of the pause menu. It belongs to its module for good; of all pages one is open.
class PauseScreenMenu : public DataBinderBehaviour<engine::Ref<PauseScreenModule>> {
 public:
  engine::Event<engine::Ref<PauseScreenMenu>> Opened, Closed;
  void Open();
  void Close();
  bool IsOpen() const { return mOpen; }
  engine::Ref<::UI::PauseScreenModule> PauseScreenModule() const { return Data(); }
  void AtCreation() override { OnAwake(); }

 protected:
  void OnDestroyed() override;
  virtual void OnOpen() {}
  virtual void OnClose() {}
  virtual void OnAwake() {}

 private:
  bool mOpen = false;
};

// Drive on, change something, begin anew, or leave.
class PauseScreenMenuMain : public PauseScreenMenu {
 public:
  bool CanQuitRace() const;     // not before the training is done
  bool CanRestartRace() const;  // nor against rivals who have a result to lose
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;

 private:
  engine::Ref<KovraButton> m_RestartButton, m_QuitButton;
};

// How the car is driven. In the very first race only what has been taught can be changed.
class PauseScreenMenuControls : public PauseScreenMenu {
 public:
  void RefreshSettings();
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override { RefreshSettings(); }
  void OnAwake() override;

 private:
  bool mBoostControlEnabled = true, mSteerControlEnabled = true;
  engine::Ref<Settings::SettingsUI> m_SettingsUI;
  engine::Ref<engine::CanvasGroup> m_SteerControlGroup, m_BoostControlGroup;
  engine::Ref<engine::SceneObject> m_Keys;  // what each one does, for whoever plays with them
};

class PauseScreenMenuSound : public PauseScreenMenu {
 public:
  void RefreshSettings();
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override { RefreshSettings(); }
  void OnAwake() override;

 private:
  engine::Ref<Settings::SettingsUI> m_SettingsUI;
};

}  // namespace UI
