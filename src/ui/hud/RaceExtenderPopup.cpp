/*
 * Offers to continue the race in return for an advert or gold, while a countdown runs. Initialize
 * fixes the price, the repair shares and the duration before the popup opens, so the labels, the
 * purchase and the tracking agree. Each choice first calls StopOffer, which blocks further input
 * and the countdown until the advert or the server answers. The answer then leads to Accept, to
 * Decline or back to the offer. Accept records the outcome before it closes the popup, because
 * OnPopupClosed and the caller read it afterwards.
 */
#include "ui/hud/RaceExtenderPopup.h"
#include "core/Timers.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "engine/text/NumberFormat.h"
#include "game/data/cars/DCar.h"
#include "game/data/sheets/gameplay/Settings.h"
#include "game/data/sheets/ui/Copy/Inline.h"
#include "game/profile/UserData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/race/replays/DGhost.h"
#include "game/race/session/GameEngine.h"
#include "game/services/AdsManager.h"
#include "game/services/AdvertisingHelpers.h"
#include "game/services/AnalyticsUtilities.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/hud/RaceTracking.h"

using namespace engine;

namespace UI {

REGISTER(RaceExtenderPopup);

static auto& GameplaySettings() { return *Data_Gameplay::Settings().Globals(); }

void RaceExtenderPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(countLabel);
  FIELD(adRepairLabel);
  FIELD(buyRepairLabel);
  FIELD(buyPriceLabel);
  FIELD(adPanel);
  FIELD(adDamageBar);
  FIELD(buyDamageBar);
  FIELD(adThumbnail);
  FIELD(buyThumbnail);
  FIELD(buyContainer);
  CALL(OnWatchAdClick);
  CALL(OnBuyClick);
  CALL(OnSkipClick);
  CALL(Track_Button_WatchAd);
  CALL(Track_Button_PayWithGold);
  CALL(Track_Button_Continue);
}

Ref<RaceExtenderPopup> RaceExtenderPopup::ShowRaceExtenderPopup(ClosedCallback closeCallback) {
  const auto popup = UIPopupManager::CreatePopup<RaceExtenderPopup>(UIPopupType::Races_Extender);
  if (!popup) return CouldNotCreatePopup(closeCallback);
  popup->Initialize(std::move(closeCallback));
  TemporarilySetHUDActive(false);  // the HUD stays hidden until the popup closes or the results open
  return popup;
}

void RaceExtenderPopup::TemporarilySetHUDActive(bool state) {
  if (const Ref<UIScreenBase> screen = UIScreenManager::GetCurrentScreenInstance()) screen->SetCanvasGroupAlpha(state ? 1 : 0);
}

static std::string RepairText(float share) {  // "+25%"
  return "+" + StringHelpers::FormatValueAsPercent(share, /*includePercentSign=*/true);
}

static void FillBar(Ref<Image> bar, float share) {
  // Starts empty and grows to the share in half a second, in real time: a share of 0.25 fills a
  // quarter of the bar.
  bar->SetFillAmount(0);
  Tween::Fill(bar, share, .5f)->SetEase(Ease::OutCubic)->SetUnscaled();
}

void RaceExtenderPopup::Initialize(ClosedCallback closeCallback) {
  cost = Storage::User().ProgressData().ExtenderCost();
  timerDuration = float(GameplaySettings().extenderTime);
  adRepairValue = GameplaySettings().extenderRepairAd;
  buyRepairValue = GameplaySettings().extenderRepairGold;
  canUpdateTimer = true;

  // An advert is offered only with the player's consent and with a rewarded video ready to play.
  const bool hasAdvert = UserSettingsData::GDPR_HasConsented() && AdsManager::IsSupersonicRewardReady();
  adPanel->SetActive(hasAdvert);
  if (!hasAdvert)
    buyContainer->SetAnchoredPosition({0, buyContainer->AnchoredPosition().y});  // the other offer moves to the middle
  adRepairLabel->SetText(RepairText(adRepairValue));
  buyRepairLabel->SetText(RepairText(buyRepairValue));
  buyPriceLabel->SetText(UICopy::Inline_GoldIcon()->copy() + " " + std::to_string(cost));
  FillBar(adDamageBar, adRepairValue);
  FillBar(buyDamageBar, buyRepairValue);
  ShowCountdown();
  ShowThumbnails();
  OnInitialise(std::move(closeCallback));
}

void RaceExtenderPopup::ShowThumbnails() {
  const auto car = GameEngine::PlayerCar();
  // The car's model is found through its ghost. If any link is missing, both thumbnails are
  // hidden.
  const Row<DCar> model = car && car->ghost ? car->ghost->DCar() : nullptr;
  for (auto& thumbnail : {adThumbnail, buyThumbnail}) {
    thumbnail->object->SetActive(bool(model));
    if (model) CarThumbs::ShowPlayerCar(thumbnail, model);
  }
}

// Rounds to the nearest second and pads to two digits: 9.6 s shows 10, 9.4 s shows 09, and a last
// frame at -0.02 s shows 00.
void RaceExtenderPopup::ShowCountdown() { countLabel->SetText(FormatNumber(int(std::nearbyint(SecondsLeft())), "D2")); }

// Updates the countdown, which stops while another popup is open or another window has the focus.
void RaceExtenderPopup::EachFrame() {
  // This popup is itself among the active ones, so a count above 1 means that there is another.
  if (!canUpdateTimer || Input::HasLostFocus() || UIPopupManager::Instance()->ActivePopups().size() > 1) return;
  time += Timers::UIDT();
  ShowCountdown();
  // Decline calls StopOffer, which clears canUpdateTimer, so the offer can't expire twice.
  if (SecondsLeft() < 0) Decline();
}

void RaceExtenderPopup::StopOffer() {
  acceptInput = false;
  canUpdateTimer = false;
}

void RaceExtenderPopup::ResumeOffer() { acceptInput = canUpdateTimer = true; }

void RaceExtenderPopup::Accept(float health) {
  StopOffer();
  extended = true;
  healthRecovery = health;
  ClosePopup();
}

void RaceExtenderPopup::Decline() {
  StopOffer();
  ClosePopup();
}

void RaceExtenderPopup::OnSkipClick() {
  // Also reached with the back button. Ignored while the popup is opening, so a stray early press
  // doesn't discard the offer.
  if (acceptInput && !IsOpening()) Decline();
}

// ---- an advert

void RaceExtenderPopup::OnWatchAdClick() {
  if (!acceptInput) return;
  // Stops first, so that the offer can't expire during the video and a second click can't start
  // another.
  StopOffer();
  AdvertisingHelpers::WatchAd(
      To<&RaceExtenderPopup::OnAdWatched>(this), "DefaultRewardedVideo", To<&RaceExtenderPopup::OnAdCancelled>(this));
}

void RaceExtenderPopup::OnAdWatched() {
  if (!IsDestroyed()) Accept(adRepairValue);
}

// The elapsed time isn't reset, so the countdown goes on with the seconds that were left.
void RaceExtenderPopup::OnAdCancelled() { ResumeOffer(); }

// ---- gold

void RaceExtenderPopup::OnBuyClick() {
  if (!acceptInput) return;
  StopOffer();
  Spinner::Show();
  Storage::User().InventoryData().AttemptToPurchase(eCurrencyType::Gold, cost, To<&RaceExtenderPopup::OnPurchased>(this));
}

// After trouble with the server, and if the player lacks gold and doesn't buy any, the offer stays open. Other errors end it.
void RaceExtenderPopup::OnPurchased(Row<DServerCall>, int error) {
  // Comes before the check, so that the spinner disappears even if the popup is gone.
  Spinner::Hide();
  if (IsDestroyed()) return;
  switch (error) {
    // Accepts input again, but without the countdown, since the trouble may last.
    case ErrorCode::SERVER_MAINTENANCE:
    case ErrorCode::SERVER_BUSY:
    case ErrorCode::SERVER_APP_NEEDS_UPDATING:
    case ErrorCode::CALL_ERROR_ID_NORESPONSE: acceptInput = true; break;
    case ErrorCode::INVENTORY_DECLINED_GOLD_EXCHANGE: ResumeOffer(); break;
    case ErrorCode::NO_ERROR:
      // Logged before Accept closes the popup, so the extender count is read before the caller can
      // react to the purchase.
      Track_On_Extend();
      Accept(buyRepairValue);
      break;
    default:
      Track_On_Aborted();
      Decline();
      break;
  }
  Analytics::Utilities::ClearTransactionCounts();  // later events aren't about this purchase
}

// ---- closed

void RaceExtenderPopup::OnPopupClosed() {
  canUpdateTimer = false;
  for (auto& thumbnail : {adThumbnail, buyThumbnail}) thumbnail->SetTexture(nullptr);
  if (extended) TemporarilySetHUDActive(true);  // if the player declines, the HUD stays hidden, since the results follow
  UIPopupBase::OnPopupClosed();
}

// ---- analytics

static void Track(const char* action, const std::string& label, int value = 0) {
  // The category starts with Extend, followed by the race's game mode, race mode and id.
  RaceTracking::Log(RaceTracking::RaceLabels({"Extend"}), {action}, {label}, value);
}

static std::string ExtenderCount() { return std::to_string(GameEngine::Instance()->GetExtenderCount()); }

void RaceExtenderPopup::Track_On_Extend() {
  Analytics::Utilities::ClearTransactionCounts();  // removes the counts of an earlier purchase
  // The price is set after the counts are cleared and before the event is logged, so that the
  // event goes out with the gold of this purchase alone.
  Analytics::Utilities::TRANSACTION_GOLD = cost;
  Track("Extended", ExtenderCount());
}

void RaceExtenderPopup::Track_On_Aborted() { Track("Aborted", ExtenderCount()); }
void RaceExtenderPopup::Track_Button_WatchAd() { Track("Press", "Watch Ad"); }
void RaceExtenderPopup::Track_Button_PayWithGold() { Track("Press", "Yes"); }
// Unlike the other presses, this one carries the price that was turned down.
void RaceExtenderPopup::Track_Button_Continue() { Track("Press", "Continue", cost); }

}  // namespace UI
