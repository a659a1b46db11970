/*
 * Announces a series that has returned, and holds the popup open until the server has answered the
 * reset of that series. The answer arrives in OnResetReturned(). After a success, the popup closes
 * if the player has already tried to leave; after a failure, the series are fetched again first,
 * and the popup then closes by itself. Each way of closing passes through OnPopupClosed(), which
 * decides by the state of the reset.
 */
#include "ui/unreleased/SpecialEventReturnedPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/TranslationElement.h"
#include "ui/home/HomeScreen.h"

using namespace engine;

namespace UI::Popups {

REGISTER(SpecialEventReturnedPopup);

void SpecialEventReturnedPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(eventBanner);
  FIELD(titleText);
  FIELD(bodyText);
  FIELD(okButton);
}
void SpecialEventReturnedPopup::AtDestruction() {
  // Releases the banner that ShowSpecialEventReturnedPopup() has loaded.
  Assets::UnloadResourcesTexture(eventBanner);
  UIPopupBase::AtDestruction();
}
void SpecialEventReturnedPopup::AtCreation() {
  UIPopupBase::AtCreation();
  okButton->onClick.Add<&SpecialEventReturnedPopup::ClosePopup>(this);
}

Ref<SpecialEventReturnedPopup> SpecialEventReturnedPopup::ShowSpecialEventReturnedPopup(
    Row<DSpecialEvent> series, ClosedCallback closed) {
  // Without a series no popup is created, and the caller gets null.
  const auto popup = series ? UIPopupManager::CreatePopup<SpecialEventReturnedPopup>(UIPopupType::SpecialEvent_Returned) : nullptr;
  if (!popup) return nullptr;
  const Row<DCar> car = series->EventCar();
  // The banner is found by the id of the series, so the texture has to bear that name.
  popup->eventBanner->SetTexture(Assets::LoadTexture(ResourceDirectory::uiGameModeBGs, series->id));
  popup->titleText->SetParam(0, series->NameSplit());
  popup->bodyText->SetParam(0, car ? car->GetModelAndManufacturer() : "INVALID");
  popup->OnInitialise(std::move(closed));
  return popup;
}

// If the reset has failed, the series is out of date: the popup closes as soon as the game has the server's state again.
void SpecialEventReturnedPopup::OnResetReturned(Row<DServerCall>, int error) {
  // Has to be set before ClosePopup(), since OnPopupClosed() would refuse to close while the reset
  // is pending.
  reset = error == ErrorCode::SUCCESS ? Reset::Successful : Reset::Failed;
  if (reset == Reset::Failed) Resynchronise(error);
  else if (attemptedToLeave && !IsDestroyed()) ClosePopup();
}

void SpecialEventReturnedPopup::Resynchronise(int error) {
  Spinner::Show();
  // This text is only logged; players see a general message.
  ShowUnhandledError("Special Events out of sync. Will be resynced", error);
  // The spinner stays until the answer arrives in OnSynchronised(), which hides it.
  Data_Common::ServerCalls().raceGetSpecialEvents()->Call(Value::List{}, To<&SpecialEventReturnedPopup::OnSynchronised>(this));
}
void SpecialEventReturnedPopup::OnSynchronised(Row<DServerCall> item, int error) {
  Spinner::Hide();
  // The result is handed on even if the popup is gone by now, since the player's progress needs it
  // regardless.
  Progress().ParseServerSpecialEventData(item, error);
  if (!IsDestroyed()) ClosePopup();  // the player may have closed it already
}

void SpecialEventReturnedPopup::OnPopupClosed() {
  // The first attempt to leave is only noted here. Once the reset has succeeded, ClosePopup()
  // leads here again, and the popup really closes.
  if (reset == Reset::Pending) {
    attemptedToLeave = true;  // OnResetReturned closes the popup
    Spinner::Show();
    return StayOpen();
  }
  // Ends the spinner of an earlier attempt to leave, which OnResetReturned() leaves running after
  // a success.
  Spinner::Hide();
  const Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  // Leads the player to the series, but only from the home screen and if the reset has succeeded.
  if (home && reset == Reset::Successful) home->SelectTab(MainNavModules::Race);
  UIPopupBase::OnPopupClosed();
}

}  // namespace UI::Popups
