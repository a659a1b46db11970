/*
 * Shows one reward on a tile whose parts are shared by all kinds of rewards. SetupReward first
 * hides the optional parts and empties the labels, then the type of the reward decides which Show
 * method turns some of them on again. Those methods read the stored reward or amount, so both are
 * set before they are called.
 */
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
  FIELD(border);
  FIELD(icon);
  FIELD(paintPanel);
  FIELD(decalSample);
  FIELD(carThumbnail);
  FIELD(manufacturerLogo);
  FIELD(partType);
  FIELD(partName);
  FIELD(amountText);
}

void RewardableItem::SetupReward(Row<DRewardable> newReward, int newAmount, bool isNewCar) {
  // Stored before the early return, so the flag is updated even when the tile isn't redrawn.
  isNew = isNewCar;
  const bool isOtherReward = newReward && newReward != reward;
  if (!isOtherReward && newAmount == amount) return;  // the tile shows this already
  reward = newReward;
  amount = newAmount;
  // The Show methods only turn parts on. Without this, a tile that changes from a car to gold
  // would keep the thumbnail and the logo.
  HideAllParts();
  border->SetColor(reward ? reward->GetRarityColor() : Color{1, 1, 1, 1});

  // Casting null gives null, so a tile cleared with a null reward keeps only its white border.
  DRewardable* any = reward.Get();
  const Row<DCar> car = dynamic_cast<DCar*>(any);
  const Row<DCustomiseUnlock> part = dynamic_cast<DCustomiseUnlock*>(any);
  const bool isCounted = dynamic_cast<DCurrency*>(any) || dynamic_cast<DPowerup*>(any);
  if (car) ShowCar(car);
  if (part) ShowPart(*part);
  if (isCounted) ShowAmount();
}

void RewardableItem::HideAllParts() {
  for (SceneObject* part : {icon->object, paintPanel->object, carThumbnail->object, manufacturerLogo->object})
    part->SetActive(false);
  // The sample is emptied through its own method, not deactivated like the other parts.
  decalSample->Show(nullptr);
  for (auto& label : {partType, partName, amountText}) label->SetText("");
}

void RewardableItem::ShowAmount() {
  icon->object->SetActive(true);
  icon->SetSprite(reward->GetIcon(DRewardable::IconType::Large));
  amountText->SetText(StringHelpers::FormatValueCommas(amount));
  // Only power-ups are named; for a currency the label stays empty.
  if (reward->rewardType == eRewardType::Powerup) partName->SetText(reward->NameSplit());
}

void RewardableItem::ShowCar(Row<DCar> car) {
  carThumbnail->object->SetActive(true);
  CarThumbs::ShowPlayerCar(carThumbnail, car);
  ShowManufacturer(car);
  partType->SetText(DCar::GetCategoryFilterCopy(car->carType));
  // The count is shown even for a single card, as "x1" with a smaller x.
  amountText->SetText("<size=75%>x</size>" + std::to_string(amount));
}

// The tile's amount isn't shown for parts: the label has the part's index instead, so index 7
// gives "#7". Decals get no name, just this number and the sample.
void RewardableItem::ShowPart(const DCustomiseUnlock& unlock) {
  const Row<DPart> part = unlock.part;
  partType->SetText(DPart::GetNameOfPartType(part->partType));
  amountText->SetText("#" + std::to_string(part->index));  // parts without a name of their own are numbered
  switch (part->partType) {
    case DPart::ePartType::Paint:
      partName->SetText(part->Name());
      ShowPaint(part->id);
      break;
    case DPart::ePartType::Decal:
      decalSample->Show(part);
      ShowPaint("paint_gloss_greytraffic");  // behind the sample
      break;
    default:
      partName->SetText(part->Name());
      icon->object->SetActive(true);
      icon->SetSprite("Garage/customizeLogo_" + part->customiseBrand);
      // Only these other parts show the manufacturer, taken from the car that the unlock belongs
      // to.
      ShowManufacturer(unlock.car);
  }
}

// The part's id is also the sprite's name: "paint_gloss_greytraffic" loads
// "swatch/paint_gloss_greytraffic".
void RewardableItem::ShowPaint(const std::string& id) {
  paintPanel->object->SetActive(true);
  paintPanel->SetSprite("swatch/" + id);
}

void RewardableItem::ShowManufacturer(Row<DCar> car) {
  manufacturerLogo->object->SetActive(true);
  manufacturerLogo->SetSprite(car->GetManufacturerIcon());
}

}  // namespace UI
