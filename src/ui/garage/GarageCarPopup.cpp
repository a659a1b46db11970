#include "ui/garage/GarageCarPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/common/Tracking.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/garage/GarageCarView.h"
#include "ui/garage/GarageCarViewCarInfo.h"
#include "ui/home/Header.h"
#include "ui/workshop/GarageCarViewCustomize.h"

using namespace engine;

REGISTER(GarageCarPopup);

Static<Shared<GarageCarPopupSettings>> GarageCarPopup::cachedGarageCarPopupSettings;

GarageCarPopupSettings GarageCarPopupSettings::Default() {
  GarageCarPopupSettings settings;
  DCar::GetPlayableCars(settings.GarageViewData.CarList);
  return settings;
}

void GarageCarPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(m_Background);
  FIELD(m_Content);
  FIELD(m_CloseButton);
}

void GarageCarPopup::AtCreation() {
  UIPopupBase::AtCreation();
  SetAllowModalClickToClose(false);
  m_CloseButton->onClick.Add<&GarageCarPopup::ClosePopup>(this);
  m_Content->ModeChanged.Add<&GarageCarPopup::OnModeChanged>(this);
  m_Content->CarInfoView()->RaceButtonClicked.Add<&GarageCarPopup::OnRaceButtonClicked>(this);
}

void GarageCarPopup::AtDestruction() {
  ClearCachedSettings();
  UI::Header::SetOverGarage(false);
  UIPopupBase::AtDestruction();
}

Row<DCar> GarageCarPopup::SelectedCar() const { return m_Content->SelectedCarData(); }

// ---- opening

Ref<GarageCarPopup> GarageCarPopup::Open(const GarageCarPopupSettings& popupSettings) {
  const auto popup = UIPopupManager::Open(UIPopupType::Garage_Car, popupSettings).As<GarageCarPopup>();
  if (!popup) LogError("GarageCarPopup::Open popup is null");
  return popup;
}

void GarageCarPopup::OpenWith(const std::any& argument, ClosedCallback /*the settings have their own*/) {
  Initialize(std::any_cast<const GarageCarPopupSettings&>(argument));
  Data_Common::Tracking().Screen_Garage()->LogScreen();
  SetBackgroundMode(mSettings->BackgroundMode);
  UI::Header::SetOverGarage(true);
  cachedGarageCarPopupSettings = mSettings;
}

void GarageCarPopup::Initialize(const GarageCarPopupSettings& settings) {
  mSettings = MakeShared<GarageCarPopupSettings>(settings);
  OnInitialise(settings.OnClosed);
  // The data is a part of the settings, and shares their ownership.
  m_Content->Bind(Shared<GarageCarViewData>(std::shared_ptr<GarageCarViewData>(mSettings, &mSettings->GarageViewData)));
}

void GarageCarPopup::SetBackgroundMode(BackgroundMode mode) {
  m_Background->object->SetActive(mode != BackgroundMode::None);
  constexpr float margin = 100, bottomMargin = 500;  // units by which the background extends beyond the edges of the screen
  const float top = mode == BackgroundMode::FullScreen ? margin : panel->OffsetMax().y;  // the header is above the panel
  m_Background->SetOffsetMin({-margin, -bottomMargin});
  m_Background->SetOffsetMax({margin, top});
}

// The panel doesn't grow in like that of other popups. Instead, the view fades in once its first car is loaded.
void GarageCarPopup::AnimateIn() { animateInRoutine = StartRoutine(m_Content->Initialize()); }

// ---- closing

void GarageCarPopup::ClosePopup() {
  ClearCachedSettings();
  UIPopupBase::ClosePopup();
}

// Closes the popup once a changed look is saved, without an animation.
void GarageCarPopup::AnimateOut() {
  if (animateInRoutine) animateInRoutine->Stop();
  if (mClosePending) return;
  mClosePending = true;
  StartRoutine(SaveAndClose());
}

Routine GarageCarPopup::SaveAndClose() {
  UI::Spinner::Show();
  co_await m_Content->Shutdown();
  m_Content->Unbind();
  UI::Spinner::Hide();
  OnPopupClosed();
}

// ---- buttons

// The workshop has its own back button, which replaces the popup's close button.
bool GarageCarPopup::IsInWorkshop() const { return m_Content->CurrentMode() == GarageCarView::ViewMode::Customize; }

void GarageCarPopup::OnModeChanged() { m_CloseButton->object->SetActive(!IsInWorkshop()); }

void GarageCarPopup::HandleBackButton() {
  if (IsInWorkshop()) m_Content->CustomizeView()->GoBack();
  else ClosePopup();
}

void GarageCarPopup::OnRaceButtonClicked() { mSettings->OnRaceCarSelected(SelectedCar()); }

// ---- not called by the game yet

Ref<GarageCarPopup> GarageCarPopup::Create(const GarageCarPopupSettings& popupSettings) {
  const Ref<GarageCarPopup> popup =
      UIPopupManager::CreatePopup<GarageCarPopup>(UIPopupType::Garage_Car, {.activateImmediately = false});
  if (popup) popup->Initialize(popupSettings);
  else LogError("GarageCarPopup::Open popup is null");
  return popup;
}

void GarageCarPopup::SelectCarToRace(Row<DCar> car) {
  if (!car) return;
  mSettings->OnRaceCarSelected(car);
  ClosePopup();
}
