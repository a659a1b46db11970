#include "ui/account/SocialLoginPopup.h"
#include "core/UnbiasedTime.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "game/data/cars/DCar.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/ui/Copy/Popup.h"
#include "game/meta/events/OpponentData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

namespace UI::Popups {

REGISTER(SocialLoginPopup);

void SocialLoginPopup::Declare(Declaration& d) {
  MessagePopup::Declare(d);
  FIELD(playerInfo);
  FIELD(otherInfo);
}

void SocialLoginPopup::Show(Ref<SceneObject> where, const Summary& user, const OpponentData& picture) {
  where->Nearest("Name")->Get<TextLabel>()->SetText(user.name);
  for (auto& [label, value] : {std::pair("Level", user.level), {"Cash", user.cash}, {"Gold", user.gold}, {"Respect", user.respect}})
    where->Nearest(label)->Get<TextLabel>()->SetText(StringHelpers::FormatValueCommas(value));
  const int allCars = DCar::GetAllCarsCount(CarFilterOptions::IncludeSpecialEvent());
  where->Nearest("Cars")->Get<TextLabel>()->SetText(std::to_string(user.cars) + "/" + std::to_string(allCars));
  where->Nearest("LastPlayed")->SetActive(user.lastPlayed > 0);
  const float seconds = float(double(UnbiasedTime::Now() - user.lastPlayed) / Clock::TicksPerSecond);
  where->Nearest("Ago")->Get<TextLabel>()->SetText(
      UICopy::Popup_Social_Ago()->Vars(StringHelpers::FormatTimeGreatestDHMSNoBold(std::max(seconds, 0.f))));
  const auto image = where->Nearest("Avatar")->Get<RawImage>();
  picture.GetAvatar({image.Get(),
      [image](Ref<Texture> texture, bool) { image->SetTexture(texture ? texture : Assets::avatarMissingTexture()); }});
}

void SocialLoginPopup::ShowSocialLoginPopup(
    const Value& other, const std::string& network, const ClosedCallback& popupClosedCallback) {
  const auto popup = UIPopupManager::CreatePopup<SocialLoginPopup>(UIPopupType::SocialLogin);
  if (!popup) return;
  UserData& user = Storage::User();
  const Row<DGameMode> versus = Data_Gameplay::Versus().Versus_4p();
  const auto standing = user.ProgressData().GetVersusInfo(versus);
  Show(popup->playerInfo,
      {user.DisplayName(), 0, user.UserLevel(), int(user.GarageData().StoredCars().size()), user.Cash(), user.Gold(),
          standing ? int(standing->Score()) : 0},
      *OpponentLeaderboardData::BuildFromPlayerData());
  const int64_t seen = other["userLastConnected"].AsLong();
  Show(popup->otherInfo,
      {other["userDisplayName"].AsText(), seen ? Clock::UnixEpoch + seen * Clock::TicksPerSecond : 0, other["c_Level"].AsInt(),
          other["carCount"].AsInt(), other["c_Cash"].AsInt(), other["c_Gold"].AsInt(),
          other["versus"][versus->id]["score"].AsInt()},
      {0, "", "", other["userAvatarImage"].AsText(), other["userAvatar"].AsInt()});
  popup->otherInfo->Nearest("Caption")->Get<TextLabel>()->SetText(network);
  popup->MessagePopup::Initialise(popupClosedCallback);
}

}  // namespace UI::Popups
