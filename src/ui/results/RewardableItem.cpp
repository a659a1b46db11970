#include "ui/results/RewardableItem.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/cars/DCustomiseUnlock.h"
#include "game/data/cars/DPowerup.h"
#include "game/data/store/DCurrency.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

namespace UI {

REGISTER(RewardableItem);

void RewardableItem::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(icon);
  FIELD(border);
  FIELD(manufacturerLogo);
  FIELD(paintPanel);
  FIELD(carThumbnail);
  FIELD(decalSample);
  FIELD(amountText);
  FIELD(partName);
  FIELD(partType);
}

void RewardableItem::SetupReward(Row<DRewardable> newReward, int newAmount, bool isNewCar) {
  isNew = isNewCar;
  if (newReward == reward && newAmount == amount) return;  // the tile shows this already
  reward = newReward;
  amount = newAmount;
  Reset();
  if (dynamic_cast<DCurrency*>(reward.Get()) || dynamic_cast<DPowerup*>(reward.Get())) ShowAmount();
  else if (const Row<DCustomiseUnlock> unlock = dynamic_cast<DCustomiseUnlock*>(reward.Get())) ShowPart(*unlock);
  else if (const Row<DCar> car = dynamic_cast<DCar*>(reward.Get())) ShowCar(car);
}

void RewardableItem::Reset() {
  for (SceneObject* part : {icon->object, paintPanel->object, carThumbnail->object, manufacturerLogo->object})
    part->SetActive(false);
  decalSample->Show(nullptr);
  for (auto& label : {amountText, partName, partType}) label->SetText("");
  border->SetColor(reward ? reward->GetRarityColor() : Color{1, 1, 1, 1});
}

void RewardableItem::ShowAmount() {
  icon->object->SetActive(true);
  icon->SetSprite(reward->GetIcon(DRewardable::IconType::Large));
  amountText->SetText(StringHelpers::FormatValueCommas(amount));
  if (reward->rewardType == eRewardType::Powerup) partName->SetText(reward->NameSplit());
}

void RewardableItem::ShowCar(Row<DCar> car) {
  carThumbnail->object->SetActive(true);
  CarThumbs::ShowPlayerCar(carThumbnail, car);
  ShowManufacturer(car);
  partType->SetText(DCar::GetCategoryFilterCopy(car->carType));
  amountText->SetText("<size=75%>x</size>" + std::to_string(amount));
}

void RewardableItem::ShowPart(const DCustomiseUnlock& unlock) {
  const Row<DPart> part = unlock.part;
  partType->SetText(DPart::GetNameOfPartType(part->partType));
  amountText->SetText("#" + std::to_string(part->index));  // parts without a name of their own are numbered
  const bool isDecal = part->partType == DPart::ePartType::Decal;
  if (isDecal) decalSample->Show(part);
  else partName->SetText(part->Name());
  const bool hasSample = isDecal || part->partType == DPart::ePartType::Paint;
  if (hasSample) {
    constexpr const char* paintBehindDecals = "paint_gloss_greytraffic";
    paintPanel->object->SetActive(true);
    paintPanel->SetSprite("swatch/" + (isDecal ? paintBehindDecals : part->id));
  } else {
    icon->object->SetActive(true);
    icon->SetSprite("Garage/customizeLogo_" + part->customiseBrand);
    ShowManufacturer(unlock.car);
  }
}

void RewardableItem::ShowManufacturer(Row<DCar> car) {
  manufacturerLogo->object->SetActive(true);
  manufacturerLogo->SetSprite(car->GetManufacturerIcon());
}

}  // namespace UI
