#include "ui/workshop/PartButtons.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/Copy/Garage.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleVisuals.h"

using namespace engine;
using Type = DPart::ePartType;

REGISTER(SubCategoryButton);
REGISTER(PartButton);

static PartsBar& BarOf(Component& button) { return *button.object->Get<PartsBar>(Reach::Above, true); }

// ---- a group

void SubCategoryButton::Declare(Declaration& d) {
  BaseScrollerItem::Declare(d);
  FIELD(label);
  FIELD(txtPartCount);
  FIELD(categoryIcon);
  FIELD(newIndicator);
}

void SubCategoryButton::InitData() {
  const auto group = Data<Shared<SubCategoryData>>();
  const PartsBar& bar = BarOf(*this);
  const Shared<UserCarData> car = bar.Car();
  if (!car) return;
  int total = 0, owned = 0;
  bool hasNew = false;
  for (Row<DPart> part : group->Parts) {
    if (PartsBar::StandsForNothing(part)) continue;
    ++total;
    owned += car->IsPartOwned(part);
    hasNew |= car->IsPartOwned(part) && car->IsPartNew(part);
  }
  label->SetText(group->Copy->copy());
  categoryIcon->SetSprite(DPart::GetIconOfPartType(bar.PartCategory()));
  txtPartCount->SetText(std::to_string(owned) + "/" + std::to_string(total));
  newIndicator->SetActive(hasNew);
}

// ---- a part

void PartButton::Declare(Declaration& d) {
  BaseScrollerItem::Declare(d);
  FIELD(paintPanel);
  FIELD(brandIcon);
  FIELD(removeIcon);
  FIELD(decal);
  FIELD(partName);
  FIELD(unlockStageLabel);
  FIELD(lockIcon);
  FIELD(newIndicator);
  FIELD(highlight);
}

void PartButton::InitData() {
  const Row<DPart> part = Data<Row<DPart>>();
  ShowPicture(part);
  ShowState(part);
}
void PartButton::UnloadData() { decal->Show(nullptr); }
bool PartButton::OnSelected(bool) {
  if (Data()) ShowState(Data<Row<DPart>>());
  return true;
}

void PartButton::ShowPicture(Row<DPart> part) {
  const bool isNothing = PartsBar::StandsForNothing(part);
  const bool isPaint = part->partType == Type::Paint && !isNothing;
  const bool isDecal = part->partType == Type::Decal && !isNothing;
  removeIcon->object->SetActive(isNothing);
  paintPanel->object->SetActive(isPaint || isDecal);
  decal->Show(isDecal ? part : nullptr);
  brandIcon->object->SetActive(!isNothing && !isPaint && !isDecal);
  partName->SetText(isNothing ? UICopy::General_Remove()->copy() + "\n" + DPart::GetNameOfPartType(part->partType)
          : isDecal           ? "#" + std::to_string(part->index)
                              : part->Name());
  partName->object->Get<LayoutElement>()->SetSize({-1, isNothing ? 76 : 38});  // of two lines, or one
  if (brandIcon->object->IsSwitchedOn()) brandIcon->SetSprite("Garage/customizeLogo_" + part->customiseBrand);
  if (isPaint) paintPanel->SetSprite("swatch/" + part->id);
  if (!isDecal) return;
  const Ref<KovraEngine::Vehicles::Vehicle> car = BarOf(*this).Vehicle();  // on the paint that the car wears
  if (const Row<DPart> paint = car ? car->Visuals()->GetPart(Type::Paint) : nullptr) paintPanel->SetSprite("swatch/" + paint->id);
}

void PartButton::ShowState(Row<DPart> part) {
  const PartsBar& bar = BarOf(*this);
  const Shared<UserCarData> car = bar.Car();
  const bool isOwned = car && car->IsPartOwned(part), isSelected = bar.SelectedPart() == part;
  lockIcon->SetActive(!isOwned);
  if (!isOwned) unlockStageLabel->SetText(UICopy::Garage_Unlock_Stage()->Vars(part->levelUnlocked + 1));
  newIndicator->SetActive(isOwned && !isSelected && !PartsBar::StandsForNothing(part) && car->IsPartNew(part));
  highlight->SetActive(isSelected);
}
