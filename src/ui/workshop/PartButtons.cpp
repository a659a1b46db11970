/*
 * Draws the buttons of the parts bar, both for groups and for single parts. InitData reads
 * everything from the button's entry and from the bar that contains it: the car, the type of parts
 * and the selected part. The buttons store none of this, so a change becomes visible only when the
 * list initialises them again or, for a part's state, calls OnSelected.
 */
#include "ui/workshop/PartButtons.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/Copy/Garage.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "ui/workshop/DecalSample.h"
#include "ui/workshop/PartsBar.h"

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

static DecalSample& DecalOn(const Ref<Image>& panel) {
  return *panel->object->Get<DecalSample>(Scope::Descendants, Inactive::Include);
}

// Shows a rim, a paint, or a decal on the car's current paint in the panel. Null hides the panel.
static void ShowSample(const Ref<Image>& panel, Row<DPart> part, const PartsBar& bar) {
  const bool isDecal = part && part->partType == Type::Decal;
  panel->object->SetActive(bool(part));
  // Called for rims and paints too, with null, so that a decal from the panel's previous entry
  // disappears.
  DecalOn(panel).Show(isDecal ? part : nullptr);
  // A decal lies on the swatch of the car's paint, so the sprite comes from that paint. If the car
  // has none, the sprite is left as it is.
  const Row<DPart> rimOrPaint = isDecal ? CurrentPaint(bar) : part;
  if (rimOrPaint) panel->SetSprite((rimOrPaint->partType == Type::Rim ? "rim/" : "swatch/") + rimOrPaint->id);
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
  // The entry for removing a part is no part to own. If it stayed, it would take up a sample and
  // make the total one too high.
  std::erase_if(parts, &PartsBar::IsEmptyPart);
  ShowSamples(parts);

  const auto isOwned = [&](Row<DPart> part) { return car->IsPartOwned(part); };
  const auto isNew = [&](Row<DPart> part) { return car->IsPartOwned(part) && car->IsPartNew(part); };
  label->SetText(group->Copy->copy());
  categoryIcon->SetSprite(DPart::GetIconOfPartType(bar.PartCategory()));
  txtPartCount->SetText(std::to_string(std::ranges::count_if(parts, isOwned)) + "/" + std::to_string(parts.size()));
  newIndicator->SetActive(std::ranges::any_of(parts, isNew));
}

// The samples are evenly distributed over the parts.
void SubCategoryButton::ShowSamples(const std::vector<Row<DPart>>& parts) {
  const size_t shownCount = std::min(samples.size(), parts.size());
  for (size_t i = 0; i < samples.size(); ++i) {
    // With 4 samples and 10 parts, the indices are 0, 2, 5 and 7. With 3 parts, they are 0, 1 and
    // 2, and the fourth sample is hidden. Without parts, the condition is false for each sample,
    // so there is no division by zero.
    const Row<DPart> part = i < shownCount ? parts[i * parts.size() / shownCount] : nullptr;
    ShowSample(samples[i], part, BarOf(*this));
  }
}

void SubCategoryButton::UnloadData() {
  for (auto& sample : samples) DecalOn(sample).Show(nullptr);
}

// ---- a part

void PartButton::Declare(Declaration& d) {
  BaseScrollerItem::Declare(d);
  FIELD(paintPanel);
  FIELD(brandIcon);
  FIELD(rimPicture);
  FIELD(removeIcon);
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

void PartButton::UnloadData() { DecalOn(paintPanel).Show(nullptr); }

// The parameter is ignored, because ShowState compares the part with the bar's SelectedPart. The
// bar therefore has to redraw the list after it has changed its selection.
bool PartButton::OnSelected(bool) {
  if (Data()) ShowState(Data<Row<DPart>>());  // the list reuses buttons, which may have no part yet
  return true;                                // the button can be selected
}

// Paints and decals have a sample. All other parts have the logo of their brand; rims also have a picture.
void PartButton::ShowPicture(Row<DPart> part) {
  const bool isEmptyPart = PartsBar::IsEmptyPart(part);
  // The empty part carries the type of its list, so it must be excluded first; otherwise the entry
  // that removes a decal would show a sample.
  const bool hasSample = !isEmptyPart && (part->partType == Type::Paint || part->partType == Type::Decal);
  const bool hasBrand = !isEmptyPart && !hasSample;
  const bool isRim = part->partType == Type::Rim;

  removeIcon->object->SetActive(isEmptyPart);
  ShowSample(paintPanel, hasSample ? part : nullptr, BarOf(*this));
  brandIcon->object->SetActive(hasBrand);
  if (hasBrand) brandIcon->SetSprite("Garage/customizeLogo_" + part->customiseBrand);
  rimPicture->object->SetActive(isRim);
  if (isRim) rimPicture->SetSprite("rim/" + part->id);
}

void PartButton::ShowName(Row<DPart> part) {
  const bool isEmptyPart = PartsBar::IsEmptyPart(part);
  if (isEmptyPart) partName->SetText(UICopy::General_Remove()->copy() + "\n" + DPart::GetNameOfPartType(part->partType));
  else partName->SetText(part->partType == Type::Decal ? "#" + std::to_string(part->index) : part->Name());

  constexpr float lineHeight = 38;  // units
  LayoutElement& element = *partName->object->Get<LayoutElement>();
  // The empty part's text has two lines and gets 2 * 38 = 76 units. The height is also set for
  // other parts, since a reused button may still have the double one.
  element.SetSize({element.Size().x, isEmptyPart ? 2 * lineHeight : lineHeight});
}

void PartButton::ShowState(Row<DPart> part) {
  const PartsBar& bar = BarOf(*this);
  const Shared<UserCarData> car = bar.Car();
  // Without a car, each part counts as not owned and appears locked.
  const bool isOwned = car && car->IsPartOwned(part);
  const bool isSelected = bar.SelectedPart() == part;
  lockIcon->SetActive(!isOwned);
  // The label counts from 1: a part with UnlockLevel 2 is announced for stage 3.
  if (!isOwned) unlockStageLabel->SetText(UICopy::Garage_Unlock_Stage()->Vars(part->UnlockLevel() + 1));
  // isOwned has to come first: it implies that there is a car, which the last test dereferences.
  newIndicator->SetActive(isOwned && !isSelected && !PartsBar::IsEmptyPart(part) && car->IsPartNew(part));
  highlight->SetActive(isSelected);
}
