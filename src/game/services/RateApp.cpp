#include "game/services/RateApp.h"
#include "engine/storage/Settings.h"
#include "game/data/sheets/common/ExternalLinks.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/UIPopupManager.h"

engine::Static<bool> RateApp::IsDue;

void RateApp::ShowRateUsPopup() {
  IsDue = false;
  using Popup = UI::Popups::MessagePopup;
  static constexpr const char* answerKey = "hasRatedApp";
  static constexpr int noAnswerYet = 0, yes = 1, no = 2;  // values of this setting
  if (engine::Settings::GetInt(answerKey) != noAnswerYet || !UIPopupManager::IsInstantiated()) return;
  Popup::ShowMessagePopup(
      Data_UI::MessagePopup().RateUs().Get(), engine::To(UIPopupManager::Instance().Get(), [](engine::Ref<UIPopupBase> closed) {
        const auto popup = closed.As<Popup>();
        // The player has chosen "Later", and may be asked again.
        if (!popup || popup->Response() == Popup::MessageResponse::Cancel) return;
        const bool wantsToRate = popup->Response() == Popup::MessageResponse::Confirm;
        engine::Settings::SetInt(answerKey, wantsToRate ? yes : no);
        if (wantsToRate) Data_Common::ExternalLinks().AppStoreLink()->LinkOut();
      }));
}
