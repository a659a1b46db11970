/*
 * Fills a driver's card. SetInfo reads the car and its index from the player's own car and passes
 * them on to SetOpponentInfo, so both ways of filling share one path. That path leaves the avatar
 * alone: a reused card keeps its old picture until SetAvatarTexture is called.
 */
#include "ui/versus/VersusPlayerInfo.h"
#include "core/extensions/SceneExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Canvas.h"
#include "game/profile/UserCarData.h"
#include "toolkit/widgets/CountryFlag.h"
#include "toolkit/widgets/MarqueeText.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

REGISTER(VersusPlayerInfo);

void VersusPlayerInfo::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(countryFlagImage);
  FIELD(avatarImage);
  FIELD(nameText);
  FIELD(carNameText);
  FIELD(valueText);
  FIELD(tierLabel);
}

void VersusPlayerInfo::SetInfo(const std::string& name, UserCarData& car, const std::string& countryCode) {
  SetOpponentInfo(name, car.DCar(), car.CurrentPerformanceIndex(), countryCode);
}

void VersusPlayerInfo::SetOpponentInfo(
    const std::string& name, Row<DCar> car, int performanceIndex, const std::string& countryCode) {
  SetCountry(countryCode);
  nameText->SetText(name);
  carNameText->SetText(car ? car->GetModelAndManufacturer({.boldModel = true}) : "");
  carNameText->SetEnabled(false);  // a disabled MarqueeText doesn't scroll

  // An index of 0 or less counts as unknown and empties both labels, so GetTierByPI only ever gets
  // positive values here.
  const bool isIndexKnown = performanceIndex > 0;
  valueText->SetText(isIndexKnown ? StringHelpers::FormatValueCommas(performanceIndex) : "");
  tierLabel->SetText(isIndexKnown ? std::to_string(int(DCar::GetTierByPI(performanceIndex))) : "");
}

void VersusPlayerInfo::StartMarqueeText() { carNameText->SetEnabled(true); }

void VersusPlayerInfo::SetCountry(const std::string& countryCode) { countryFlagImage->SetSprite(CountryFlag(countryCode)); }

void VersusPlayerInfo::SetAvatarTexture(Ref<Texture> texture) {
  avatarImage->SetTexture(texture);
  // Enabled again by the next texture that isn't null.
  avatarImage->SetEnabled(bool(texture));
}

// The first call adds the CanvasGroup if the card has none; later calls reuse it.
void VersusPlayerInfo::SetOpacity(float to) { SceneObjectExtensions::GetOrAddComponent<CanvasGroup>(object)->SetAlpha(to); }
