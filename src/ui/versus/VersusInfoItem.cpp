#include "ui/versus/VersusInfoItem.h"
#include "data/sheets/ui/Copy/GameEnd.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "meta/events/OpponentData.h"
#include "profile/UserCarData.h"
#include "profile/UserData.h"
#include "ui/widgets/CountryFlag.h"
#include "ui/widgets/DynamicText.h"
#include "ui/widgets/StringHelpers.h"

using namespace engine;

REGISTER(VersusInfoItem);

void VersusInfoItem::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(countryFlagImage);
  FIELD(avatarImage);
  FIELD(nameText);
  FIELD(carNameText);
  FIELD(valueText);
  FIELD(tierLabel);
}

void VersusInfoItem::ShowOpponent(const OpponentLeaderboardData& opponent) {
  nameText->SetText(opponent.UserName());
  carNameText->SetText(opponent.Car() ? opponent.Car()->GetModelAndManufacturer(true) : "");
  SetFlag(opponent.CountryCode());
  SetPerformance(opponent.CarPI());
  opponent.GetAvatar(To(this, [this](Ref<Texture> texture, bool) { SetAvatar(texture); }));
}

void VersusInfoItem::ShowPlayer(UserCarData& car) {
  nameText->SetText(UICopy::GameEnd_You()->copy());
  carNameText->SetText(car.DCar()->GetModelAndManufacturer(true));
  SetFlag(Storage::User().CountryCode());
  SetPerformance(car.CurrentPerformanceIndex());
  Storage::User().GetProfileAvatar(To(this, [this](Ref<Texture> texture, bool) { SetAvatar(texture); }));
}

void VersusInfoItem::SetAvatar(Ref<Texture> texture) {
  avatarImage->SetTexture(texture);
  avatarImage->SetEnabled(bool(texture));
}
void VersusInfoItem::SetFlag(const std::string& country) { countryFlagImage->SetSprite(CountryFlag(country)); }
void VersusInfoItem::SetPerformance(int index) {
  valueText->SetText(index > 0 ? StringHelpers::FormatValueCommas(index) : "");
  tierLabel->SetText(std::to_string(int(::DCar::GetTierByPI(index))));
}
