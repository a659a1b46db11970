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

// Returns the bar that contains the button.
static PartsBar& BarOf(Component& button) { return *button.object->Get<PartsBar>(Scope::Ancestors, Inactive::Include); }

static Row<DPart> CurrentPaint(const PartsBar& bar) {
  const Ref<KovraEngine::Vehicles::Vehicle> car = bar.Vehicle();
  return car ? car->Visuals()->GetPart(Type::Paint) : nullptr;
}

// Shows a sample of a part in the panel: a rim, a paint, or a decal on the car's current paint. Null hides the panel, and unloads
// its decal.
static void ShowSample(Ref<Image> panel, Row<DPart> part, const PartsBar& bar) {
  const bool isDecal = part && part->partType == Type::Decal;
  panel->object->SetActive(bool(part));
  if (const Ref<DecalSample> decal = panel->object->Get<DecalSample>(Scope::Descendants, Inactive::Include))
    decal->Show(isDecal ? part : nullptr);

  const Row<DPart> background = isDecal ? CurrentPaint(bar) : part;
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
  const auto isOwned = [&](Row<DPart> part) { return car->IsPartOwned(part); };
  const auto isNew = [&](Row<DPart> part) { return car->IsPartOwned(part) && car->IsPartNew(part); };

  // The samples are evenly distributed over the group.
  const size_t shownCount = std::min(samples.size(), parts.size());
  for (size_t i = 0; i < samples.size(); ++i) {
    const Row<DPart> part = i < shownCount ? parts[i * parts.size() / shownCount] : nullptr;
    ShowSample(samples[i], part, bar);
  }

  label->SetText(group->Copy->copy());
  categoryIcon->SetSprite(DPart::GetIconOfPartType(bar.PartCategory()));
  txtPartCount->SetText(std::to_string(std::ranges::count_if(parts, isOwned)) + "/" + std::to_string(parts.size()));
  newIndicator->SetActive(std::ranges::any_of(parts, isNew));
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
  ShowName(part);
  ShowState(part);
}

void PartButton::UnloadData() { decal->Show(nullptr); }

bool PartButton::OnSelected(bool) {
  if (Data()) ShowState(Data<Row<DPart>>());  // the list reuses buttons, which may have no part yet
  return true;                                // the button can be selected
}

void PartButton::ShowPicture(Row<DPart> part) {
  enum class Picture { RemoveIcon, Sample, Brand };  // rims show their brand, and also a picture
  Picture picture = Picture::Brand;
  if (part->partType == Type::Paint || part->partType == Type::Decal) picture = Picture::Sample;
  if (PartsBar::IsEmptyPart(part)) picture = Picture::RemoveIcon;
  const bool isRim = part->partType == Type::Rim;
  removeIcon->object->SetActive(picture == Picture::RemoveIcon);
  ShowSample(paintPanel, picture == Picture::Sample ? part : nullptr, BarOf(*this));
  brandIcon->object->SetActive(picture == Picture::Brand);
  if (picture == Picture::Brand) brandIcon->SetSprite("Garage/customizeLogo_" + part->customiseBrand);
  rimPicture->object->SetActive(isRim);
  if (isRim) rimPicture->SetSprite("rim/" + part->id);
}

void PartButton::ShowName(Row<DPart> part) {
  const bool isEmptyPart = PartsBar::IsEmptyPart(part);
  if (isEmptyPart) partName->SetText(UICopy::General_Remove()->copy() + "\n" + DPart::GetNameOfPartType(part->partType));
  else partName->SetText(part->partType == Type::Decal ? "#" + std::to_string(part->index) : part->Name());
  constexpr float lineHeight = 38;
  partName->object->Get<LayoutElement>()->SetSize({-1, isEmptyPart ? 2 * lineHeight : lineHeight});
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
