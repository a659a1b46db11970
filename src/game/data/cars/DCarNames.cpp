#include "core/SuperString.h"
#include "core/extensions/TextExtensions.h"
#include "engine/core/Text.h"
#include "engine/interface/Graphics.h"
#include "game/data/cars/DCar.h"
#include "game/data/sheets/cars/CarTypeDescriptions.h"
#include "game/data/sheets/cars/CarTypes.h"
#include "game/data/sheets/ui/Copy/Garage.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "toolkit/assets/Assets.h"

std::string DCar::GetIcon(IconType) const {  // the same for all types
  return Assets::LoadSprite(ResourceDirectory::uiSprites_Cars, id, Assets::carMissingSprite);
}

std::string DCar::GetModelAndManufacturer(CarNameOptions options) const {  // the model comes first: "Civic Honda"
  return (options.boldModel ? "<b>" + Name() + "</b>" : Name()) + " " + GetNameOfManufacturer();
}

void DCar::SetTextFieldToCarDisplayName(engine::Ref<engine::TextLabel> textField, Row<DCar> car) {
  if (!textField || !car) return;
  const std::string name = car->Name(), lower = engine::ToLower(name);  // such as "<lowercase>ctr</lowercase>3"
  const bool definesCase = lower.find("<lowercase>") != lower.npos || lower.find("<uppercase>") != lower.npos;
  textField->SetLetters(definesCase ? engine::eLetters::AsWritten : engine::eLetters::Upper);
  textField->SetText(name);
}

std::string DCar::GetTierName() { return UICopy::General_PI()->copy(); }

Row<DCopy> DCar::GetCarTypeCopy(eCarType type) { return Data_Cars::CarTypes().Item(engine::EnumNames<eCarType>::Of(type)); }
std::string DCar::GetCarTypeDescription() const {
  return Data_Cars::CarTypeDescriptions().Item(engine::EnumNames<eCarType>::Of(carType))->copy();
}

std::string DCar::GetCarTypeIcon(eCarType type) {
  return Assets::GetSprite(Assets::garageSpriteAtlas, "common_carType_" + engine::ToLower(engine::EnumNames<eCarType>::Of(type)));
}
std::string DCar::GetCarCardRarityBadgeImage(eRarity rarity) {
  return Assets::GetSprite(
      Assets::garageSpriteAtlas, "card_rarityBadge_" + engine::ToLower(engine::EnumNames<eRarity>::Of(rarity)));
}

std::string DCar::GetCategoryFilterCopy(eCarType category) {
  switch (category) {
    case eCarType::Hero: return UICopy::General_Hero()->copy();
    case eCarType::UpgradeReady: return UICopy::Garage_UpgradeReady()->copy();
    case eCarType::Owned: return UICopy::Garage_Owned()->copy();
    case eCarType::None: return UICopy::Garage_AllCars()->copy();
    default:
      if (category >= eCarType::Classic && category < eCarType::MAX) return GetCarTypeCopy(category)->copy();
      return StringCollider::SuperString::Format("ERROR - car type ", category, " not found");
  }
}

std::string DCar::HowToUnlock() const {
  // Joins the two lines of the text. The second one may have a placeholder for the level.
  const auto inOneLine = [](Row<DCopy> row, int level = 0) {
    const std::string first = Norv::Extensions::Trim(row->NameSplit()), second = row->DescriptionSplit();
    return second.empty() ? first : first + " " + GetVars(second, level);
  };
  if (IsHeroUnlocked()) return inOneLine(UICopy::Garage_Card_UnlockHero());
  if (IsSpecialEventUnlocked()) return inOneLine(UICopy::Garage_Card_UnlockSpecialEvent());
  if (IsLeagueUnlocked()) return inOneLine(UICopy::Garage_Card_UnlockVersus(), versusLeagueUnlockLevel);
  if (!HasUserLevelUnlockBeenMet()) return inOneLine(UICopy::Garage_Card_UnlockAtLevel(), userUnlockLevel);
  return UICopy::Garage_Info_CarToBeFound()->copy();
}

std::string DCar::CarToPopupId(Row<DCar> car) { return car ? StringCollider::SuperString::Format(car->carType, "/", car->id) : ""; }
std::string DCar::PopupIdToCarId(const std::string& id) { return id.substr(id.find('/') + 1); }
