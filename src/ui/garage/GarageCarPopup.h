#pragma once
#include "engine/core/Routine.h"
#include "engine/core/Static.h"
#include "game/race/modes/GaragePopupSettings.h"
#include "toolkit/framework/UIPopupBase.h"

class GarageCarPopup;
class GarageCarView;
class KovraButton;

// One car of a list at a time, over the whole screen: a shell around the car view, which does the work. It closes once a changed
// look is saved.
class GarageCarPopup : public UIPopupBase {
 public:
  using BackgroundMode = GarageCarPopupSettings::eBackgroundMode;
  // none: there is one already
  static engine::Ref<GarageCarPopup> Open(const GarageCarPopupSettings& popupSettings = GarageCarPopupSettings::Default());
  static engine::Ref<GarageCarPopup> Create(const GarageCarPopupSettings& popupSettings);  // unseen until it is activated
  // Of the popup that stands open; none once it closes, in whatever way. The garage's tab opens it again with them.
  static engine::Static<engine::Shared<GarageCarPopupSettings>> cachedGarageCarPopupSettings;
  static void ClearCachedSettings() { cachedGarageCarPopupSettings = nullptr; }
  engine::Ref<GarageCarView> GarageView() const { return m_Content; }
  Row<DCar> SelectedCar() const;
  void SelectCarToRace(Row<DCar> car);  // hands it over, and closes
  void SetBackgroundMode(BackgroundMode mode);

  void OpenWith(const std::any& shown, ClosedCallback) override;  // GarageCarPopupSettings, which name who hears of its end
  void HandleBackButton() override;                               // in the workshop it leads back within
  void ClosePopup() override;
  void AnimateIn() override;
  void AnimateOut() override;
  void OnPopupClosed() override;
  void AtCreation() override;
  void AtFirstFrame() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Initialize(const GarageCarPopupSettings& to);
  engine::Routine ShutDown();
  void OnRaceButtonClicked();
  void OnModeChanged();

  engine::Ref<engine::RectTransform> m_Background;
  engine::Ref<GarageCarView> m_Content;
  engine::Ref<KovraButton> m_CloseButton;
  engine::Shared<GarageCarPopupSettings> mSettings;
  engine::Ref<engine::RunningRoutine> animatingIn;
  bool mClosePending = false;
};
