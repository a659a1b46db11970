/*
 * Runs the popup that offers gold for enabling notifications. Confirming doesn't close it at once:
 * it starts a chain of device permission, gold from the server and a shower of coins, and only the
 * end of that chain calls the base class's confirm handler. The flag HasSeenNotificationMessage
 * decides whether there is a reward. It is set when the gold has arrived and whenever the popup
 * closes, so the offer is made once.
 */
#include "ui/account/TutorialNotificationPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/common/Settings.h"
#include "game/data/sheets/ui/Character.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/profile/UserData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/home/Header.h"

using namespace engine;

namespace UI::Popups {

REGISTER(TutorialNotificationPopup);

// Read by the label, the payment and the shower, so that all three agree on the amount.
static int GoldReward() { return Data_Common::Settings().Globals()->tutorialNotificationGoldAmount; }

void TutorialNotificationPopup::Declare(Declaration& d) {
  MessagePopup::Declare(d);
  FIELD(character);
  FIELD(goldAmount);
  FIELD(enableNotifications);
}

Ref<TutorialNotificationPopup> TutorialNotificationPopup::ShowTutorialNotificationPopup(const ClosedCallback& popupClosedCallback) {
  const auto popup = UIPopupManager::CreatePopup<TutorialNotificationPopup>(UIPopupType::Tutorial_Notification);
  // If no popup could be created, the caller gets null and popupClosedCallback isn't registered.
  if (popup) popup->SetUp(popupClosedCallback);
  return popup;
}

void TutorialNotificationPopup::SetUp(const ClosedCallback& popupClosedCallback) {
  canResize = false;  // the template's size has room for the character and the reward
  Initialise(Data_UI::MessagePopup().Store_Notifications().Get(), /*endTime=*/0, /*extraParams=*/{}, popupClosedCallback);
  // A stray click beside the popup would otherwise use up the reward, since any closing marks the
  // message as seen.
  SetAllowModalClickToClose(false);
  character->Bind(Data_UI::Character().Char_Vorlan());

  const bool offersReward = !UserSettingsData::HasSeenNotificationMessage();  // the reward is only offered at the first appearance
  goldAmount->SetText(StringHelpers::FormatValueCommas(GoldReward()));
  // Switches the parent, so that everything grouped with the label disappears along with the
  // number.
  goldAmount->object->Parent()->SetActive(offersReward);
  enableNotifications->SetText(
      (offersReward ? UICopy::General_Enable_Notifications_And_Receive() : UICopy::General_Enable_Notifications())->copy());
}

// Asks the device for permission to send push messages (SetNotificationSettings, PushNotifications). If the player agrees, the
// notifications that the game schedules itself (SetNotifications) are enabled as well.
void TutorialNotificationPopup::OnConfirmPressed() {
  Spinner::Show();
  Storage::User().SettingsData().SetNotificationSettings(
      /*notificationsOn=*/true, To<&TutorialNotificationPopup::OnNotificationSettingChanged>(this), {.showPopup = true});
  Data_Audio::sounds().UIGameSetupRaceClick()->Play();
}

void TutorialNotificationPopup::OnNotificationSettingChanged(Row<DServerCall> item, int error) {
  Spinner::Hide();
  // After an error or a refusal the popup isn't closed here, so the player can press confirm again
  // or decline.
  if (error != ErrorCode::SUCCESS) return ShowUnhandledError(item.Get(), error);
  const bool isRefusedByDevice = !UserSettingsData::PushNotifications();  // a message has told the player, because of showPopup
  if (IsDestroyed() || isRefusedByDevice) return;
  UserSettingsData::SetNotifications(true);

  // Has to be checked before anything in this chain sets the flag, or the first agreement would go
  // unrewarded.
  if (UserSettingsData::HasSeenNotificationMessage()) return OnEndNotificationsPopup();  // without a reward
  Spinner::Show();
  // The header holds back its new balance until the coins land; OnShowerFinished releases it.
  Storage::User().InventoryData().ChangeCurrencyAmount(eCurrencyType::Gold, GoldReward(),
      Header::HoldUpdates(Header::Until::CoinsLanded, To<&TutorialNotificationPopup::OnGoldAdded>(this)));
}

void TutorialNotificationPopup::OnGoldAdded(Row<DServerCall>, int error) {
  Spinner::Hide();
  const bool hasReceivedGold = error == ErrorCode::SUCCESS;
  // Comes before the check for destruction, so that gold already paid isn't offered again if the
  // popup has gone in the meantime.
  if (hasReceivedGold) UserSettingsData::SetNotificationMessageSeen();
  if (IsDestroyed()) return;
  if (hasReceivedGold) PlayCurrencyShowerAndClose();
  else OnEndNotificationsPopup();
}

void TutorialNotificationPopup::PlayCurrencyShowerAndClose() {
  // Another press during the shower would start the confirm chain again and could close the popup
  // before the coins land.
  EnableInput(false);
  const Header::ShowerOptions shower{.start = confirmButton->Transform(),
      .showOverPopup = true,
      .speedMultiplier = 2.5f,
      .OnCoinReachedDestination = To<&TutorialNotificationPopup::OnShowerFinished>(this)};
  if (!Header::CurrencyShower(eCurrencyType::Gold, GoldReward(), shower)) OnEndNotificationsPopup();  // no header to show the coins
}

void TutorialNotificationPopup::OnShowerFinished(CurrencyShowerController::CoinData coin) {
  // Called for each coin. With five coins, only the call whose coin is marked as last goes on.
  if (!coin.lastCoin) return;
  // The header exists apart from this popup, so its hold ends and its balance is updated even if
  // the popup is already destroyed.
  Header::EndHold();
  Header::UpdateMoneyImmediately();
  if (!IsDestroyed()) OnEndNotificationsPopup();
}

// Also runs if the player declines, which is why the reward isn't offered a second time.
void TutorialNotificationPopup::OnPopupClosed() {
  UserSettingsData::SetNotificationMessageSeen();
  MessagePopup::OnPopupClosed();
}

}  // namespace UI::Popups
