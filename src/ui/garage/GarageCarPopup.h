#pragma once
#include <any>
#include "engine/core/Routine.h"
#include "engine/core/Static.h"
#include "game/race/modes/GaragePopupSettings.h"
#include "toolkit/framework/UIPopupBase.h"

class GarageCarView;
class KovraButton;

// Shows the cars of a list one at a time, over the whole screen. GarageCarView does the work; this class only opens and closes it,
// and saves a changed look before it closes.
class GarageCarPopup : public UIPopupBase {
 public:
  // Returns null, and logs an error, if the popup is already open.
  static engine::Ref<GarageCarPopup> Open(const GarageCarPopupSettings& popupSettings = GarageCarPopupSettings::Default());
  engine::Ref<GarageCarView> GarageView() const { return m_Content; }
  Row<DCar> SelectedCar() const;

  // Settings of the open popup; null after it was closed or destroyed. If the garage tab opens while they are set, it opens the
  // popup with them.
  static engine::Static<engine::Shared<GarageCarPopupSettings>> cachedGarageCarPopupSettings;

  // argument: GarageCarPopupSettings, which contain the callback for closing.
  void OpenWith(const std::any& argument, ClosedCallback) override;
  void HandleBackButton() override;  // in the workshop, the back button leads to its previous page
  void ClosePopup() override;
  void AnimateIn() override;
  void AnimateOut() override;
  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  // Creates the popup without showing it. Leaves cachedGarageCarPopupSettings as they are.
  static engine::Ref<GarageCarPopup> Create(const GarageCarPopupSettings& popupSettings);
  void SelectCarToRace(Row<DCar> car);  // passes the car to the race, and closes

 private:
  using BackgroundMode = GarageCarPopupSettings::eBackgroundMode;
  void Initialize(const GarageCarPopupSettings& settings);
  void SetBackgroundMode(BackgroundMode mode);  // how much of the screen the background covers
  engine::Routine SaveAndClose();
  static void ClearCachedSettings() { cachedGarageCarPopupSettings = nullptr; }
  bool IsInWorkshop() const;
  void OnModeChanged();
  void OnRaceButtonClicked();

  // ---- set by the template
  engine::Ref<engine::RectTransform> m_Background;
  engine::Ref<GarageCarView> m_Content;
  engine::Ref<KovraButton> m_CloseButton;

  engine::Shared<GarageCarPopupSettings> mSettings;
  engine::Ref<engine::RunningRoutine> animateInRoutine;
  bool mClosePending = false;  // SaveAndClose has started
};
