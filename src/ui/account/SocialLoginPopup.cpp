#include "ui/account/SocialLoginPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "profile/UserData.h"
#include "profile/UserGarageData.h"
#include "ui/framework/UIPopupManager.h"
#include "ui/widgets/StringHelpers.h"

using namespace engine;

namespace UI::Popups {

REGISTER(SocialLoginPopup);

void SocialLoginPopup::Declare(Declaration& d) { MessagePopup::Declare(d); FIELD(playerInfo); FIELD(otherInfo); }

void SocialLoginPopup::Show(Ref<SceneObject> where, const Summary& user) {
  where->Nearest("Name")->Get<TextLabel>()->SetText(user.name);
  for (auto& [label, value] : {std::pair("Level", user.level), {"Cars", user.cars}, {"Cash", user.cash}, {"Gold", user.gold}})
    where->Nearest(label)->Get<TextLabel>()->SetText(StringHelpers::FormatValueCommas(value));
}

void SocialLoginPopup::ShowSocialLoginPopup(const Value& other, const std::string& network, const ClosedCallback& popupClosedCallback) {
  const auto popup = UIPopupManager::CreatePopup<SocialLoginPopup>(UIPopupType::SocialLogin, true, false);
  if (!popup) return;
  const UserData& user = Storage::User();
  Show(popup->playerInfo, {user.DisplayName(), user.UserLevel(), int(Storage::User().GarageData().StoredCars().size()), user.Cash(), user.Gold()});
  Show(popup->otherInfo, {other["userDisplayName"].AsText(), other["c_Level"].AsInt(), other["carCount"].AsInt(), other["c_Cash"].AsInt(), other["c_Gold"].AsInt()});
  popup->otherInfo->Nearest("Caption")->Get<TextLabel>()->SetText(network);
  popup->MessagePopup::Initialise(popupClosedCallback);
}

}  // namespace UI::Popups
