/*
 * Asks for a rating in a popup and stores a final answer in the settings, which stops later
 * requests. ShowRateUsPopup hands StoreAnswer to the popup as its callback, and a yes also opens
 * the store link.
 */
#include "game/services/RateApp.h"
#include "engine/storage/Settings.h"
#include "game/data/sheets/common/ExternalLinks.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/UIPopupManager.h"

engine::Static<bool> RateApp::IsDue;

static constexpr const char* answerKey = "hasRatedApp";
// Saved as numbers, so changing them would give stored answers another meaning.
enum class RatingAnswer { None = 0, Yes = 1, No = 2 };  // values of this setting

static void StoreAnswer(engine::Ref<UIPopupBase> closedPopup) {
  using Popup = UI::Popups::MessagePopup;
  const auto popup = closedPopup.As<Popup>();
  const bool mayAskAgain = !popup || popup->Response() == Popup::MessageResponse::Cancel;  // the player has chosen "Later"
  if (mayAskAgain) return;

  const bool wantsToRate = popup->Response() == Popup::MessageResponse::Confirm;
  engine::Settings::SetInt(answerKey, int(wantsToRate ? RatingAnswer::Yes : RatingAnswer::No));
  if (wantsToRate) Data_Common::ExternalLinks().AppStoreLink()->LinkOut();
}

void RateApp::ShowRateUsPopup() {
  // Cleared before the checks, so the request is used up even if no popup can be shown.
  IsDue = false;
  const bool hasAnswered = engine::Settings::GetInt(answerKey) != int(RatingAnswer::None);
  if (hasAnswered || !UIPopupManager::IsInstantiated()) return;
  UI::Popups::MessagePopup::ShowMessagePopup(
      Data_UI::MessagePopup().RateUs().Get(), engine::To(UIPopupManager::Instance().Get(), StoreAnswer));
}
