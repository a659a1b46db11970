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

static PartsBar& BarOf(Component& button) { return *button.object->Get<PartsBar>(Scope::Ancestors, Inactive::Include); }

// Shows a rim, a paint, or a decal on the car's current paint. Null hides the panel.
static void ShowSample(Ref<Image> panel, Row<DPart> part, const PartsBar& bar) {
  const bool isDecal = part && part->partType == Type::Decal;
  panel->object->SetActive(bool(part));
  if (const Ref<DecalSample> decal = panel->object->Get<DecalSample>(Scope::Descendants, Inactive::Include))
    decal->Show(isDecal ? part : nullptr);

  Row<DPart> background = part;
  if (isDecal) {
    const Ref<KovraEngine::Vehicles::Vehicle> car = bar.Vehicle();
    background = car ? car->Visuals()->GetPart(Type::Paint) : nullptr;
  }
  if (background) panel->SetSprite((background->partType == Type::Rim ? "rim/" : "swatch/") + background->id);
}

// ---- a group

void SubCategoryButton::Declare(Declaration& d) {
  BaseScrollerItem::Declare(d);
  FIELD(samples);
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
  std::vector<Row<DPart>> parts = group->Parts;
  std::erase_if(parts, &PartsBar::IsEmptyPart);
  int owned = 0;
  bool hasNew = false;
  for (Row<DPart> part : parts) {
    owned += car->IsPartOwned(part);
    hasNew |= car->IsPartOwned(part) && car->IsPartNew(part);
  }

  // The samples are evenly distributed over the group.
  const size_t shownCount = std::min(samples.size(), parts.size());
  for (size_t i = 0; i < samples.size(); ++i) {
    const Row<DPart> part = i < shownCount ? parts[i * parts.size() / shownCount] : nullptr;
    ShowSample(samples[i], part, bar);
  }

  label->SetText(group->Copy->copy());
  categoryIcon->SetSprite(DPart::GetIconOfPartType(bar.PartCategory()));
  txtPartCount->SetText(std::to_string(owned) + "/" + std::to_string(parts.size()));
  newIndicator->SetActive(hasNew);
}

void SubCategoryButton::UnloadData() {
  for (auto& sample : samples) sample->object->Get<DecalSample>(Scope::Descendants, Inactive::Include)->Show(nullptr);
}

// ---- a part

void PartButton::Declare(Declaration& d) {
  BaseScrollerItem::Declare(d);
  FIELD(paintPanel);
  FIELD(brandIcon);
  FIELD(rimPicture);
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
  const bool isEmptyPart = PartsBar::IsEmptyPart(part);
  const bool isPaint = part->partType == Type::Paint && !isEmptyPart;
  const bool isDecal = part->partType == Type::Decal && !isEmptyPart;
  removeIcon->object->SetActive(isEmptyPart);
  ShowSample(paintPanel, isPaint || isDecal ? part : nullptr, BarOf(*this));
  brandIcon->object->SetActive(!isEmptyPart && !isPaint && !isDecal);
  rimPicture->object->SetActive(part->partType == Type::Rim);
  if (isEmptyPart) partName->SetText(UICopy::General_Remove()->copy() + "\n" + DPart::GetNameOfPartType(part->partType));
  else partName->SetText(isDecal ? "#" + std::to_string(part->index) : part->Name());
  constexpr float lineHeight = 38;
  partName->object->Get<LayoutElement>()->SetSize({-1, isEmptyPart ? 2 * lineHeight : lineHeight});
  if (brandIcon->object->IsSwitchedOn()) brandIcon->SetSprite("Garage/customizeLogo_" + part->customiseBrand);
  if (rimPicture->object->IsSwitchedOn()) rimPicture->SetSprite("rim/" + part->id);
}

void PartButton::ShowState(Row<DPart> part) {
  const PartsBar& bar = BarOf(*this);
  const Shared<UserCarData> car = bar.Car();
  const bool isOwned = car && car->IsPartOwned(part);
  const bool isSelected = bar.SelectedPart() == part;
  lockIcon->SetActive(!isOwned);
  if (!isOwned) unlockStageLabel->SetText(UICopy::Garage_Unlock_Stage()->Vars(part->UnlockLevel() + 1));
  newIndicator->SetActive(isOwned && !isSelected && !PartsBar::IsEmptyPart(part) && car->IsPartNew(part));
  highlight->SetActive(isSelected);
}
