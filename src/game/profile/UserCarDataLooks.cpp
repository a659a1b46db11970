/*
 * Changes a car's look on the device and sends the result to the server. An edit builds a complete
 * look and passes it to SetVisualsChanged, which stores it in tempCustomiseData and raises the
 * event; carCustomiseData stays untouched until a response arrives. previewPart and
 * partBeforePreview remember a part that the player tries on without owning it, so that it can be
 * taken off before another type is previewed or the look is sent. ResetCarVisuals drops the edited
 * look, which makes the server's look current again.
 */
#include "core/RandomNorv.h"
#include "engine/render/Texture.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleVisuals.h"

using PartType = UserCarData::PartType;

engine::Static<engine::Event<>> UserCarData::OnCustomisationVisualsChanged;

// The types of parts that change nothing but the look.
static constexpr PartType cosmeticTypes[] = {PartType::Front, PartType::Hood, PartType::Side, PartType::Rear, PartType::Wing,
    PartType::Rim, PartType::Paint, PartType::Decal};

bool UserCarData::IsPartOwned(Row<DPart> part) const {
  if (!part) return false;
  const bool isUnlockedByLevel = part->levelUnlocked >= 0 && upgradeLevel >= part->UnlockLevel();  // below 0, no level unlocks it
  // The garage stores these parts by model, so a part unlocked there counts for each car of the
  // model.
  return isUnlockedByLevel || Garage().IsCustomisePartUnlocked(DCar(), part);
}

bool UserCarData::IsPartInstalled(Row<DPart> part) const {
  if (!part) return false;
  const Row<DPart> installed = CarCustomiseData().GetPart(part->partType);
  // A look without an entry for this type is treated as having the none part installed.
  return installed ? installed == part : part == DPart::GetNonePart(part->partType);
}

bool UserCarData::IsPartNew(Row<DPart> part) const { return Garage().IsCustomisePartNew(DCar(), part); }

// ---- editing

static void ApplyLook(engine::Ref<UserCarData::Vehicle> vehicle, const UserCarData::Descriptor& look) {
  if (vehicle) vehicle->Visuals()->SetFromDescriptor(look).ApplyVisualsAsync();
}

void UserCarData::SetVisualsChanged(std::optional<Descriptor> descriptor) {
  // Stored before the event, so that listeners who ask for the current look get the new one.
  tempCustomiseData = std::move(descriptor);
  OnCustomisationVisualsChanged();
}

void UserCarData::SetVisualsChanged(const Descriptor& descriptor, engine::Ref<Vehicle> vehicle) {
  SetVisualsChanged(descriptor);
  ApplyLook(vehicle, descriptor);
}

void UserCarData::SetPart(Row<DPart> part, engine::Ref<Vehicle> vehicle) {
  const bool isSameTypePreviewed = previewPart == part->partType;
  // Must come before the new part is set: the whole look is read back from the vehicle below, and
  // would otherwise keep the unowned part of the other type.
  if (!isSameTypePreviewed) UndoPreviewPart(vehicle);  // only one type can be previewed at a time

  if (IsPartOwned(part)) {
    previewPart = PartType::None;
    Garage().SetPartAsNotNew(DCar(), part);
    // Checked while the look is still the old one; after the change, the part would always seem
    // installed.
    if (!IsPartInstalled(part)) CountCustomisation();
  } else if (!isSameTypePreviewed) {
    previewPart = part->partType;
    // Remembered only when a preview of this type begins. If the player has wing A and tries on B
    // and then C, this stays A, and undoing brings back A rather than B.
    partBeforePreview = CarCustomiseData().GetPart(part->partType);
  }

  if (!vehicle) return;  // the vehicle was removed meanwhile; the edited look is read from it
  vehicle->Visuals()->SetPart(part).ApplyVisualsAsync();
  // Takes over the vehicle's complete look, so the vehicle has to show this car's current look
  // already.
  SetVisualsChanged(Descriptor(*vehicle));
}

void UserCarData::CountCustomisation() {
  Missions().IncrementMissionProgress(DMission::eGoalCondition::CustomiseCar, {.Car = DCar(), .UserCarData = shared_from_this()});
}

void UserCarData::ResetCarVisuals() {
  // partBeforePreview may keep its old value, since it is read only while previewPart is set.
  previewPart = PartType::None;
  SetVisualsChanged(std::nullopt);
}

void UserCarData::UndoPreviewPart(engine::Ref<Vehicle> vehicle) {
  if (!IsPreviewingPart()) return;
  Descriptor look = CarCustomiseData();
  look.SetPart(previewPart, partBeforePreview ? partBeforePreview : DPart::GetNonePart(previewPart));
  // Cleared only after its type has been used above, but before the event, so that listeners no
  // longer see a preview.
  previewPart = PartType::None;
  SetVisualsChanged(look, vehicle);
}

// ---- random looks

Row<DPart> UserCarData::RandomisePart(const Descriptor& descriptor, PartType partType, std::vector<Row<DPart>> parts) const {
  // The whole range is filled in before the filter runs. A given list of which the player owns
  // nothing therefore yields null, not a part from outside the list.
  if (parts.empty()) parts = DPart::GetPartsForCar(descriptor.CarData(), partType);
  const Row<DPart> installed = CarCustomiseData().GetPart(partType);
  std::erase_if(parts, [&](Row<DPart> part) { return part == installed || !IsPartOwned(part); });
  if (parts.empty()) return nullptr;
  return parts[size_t(RandomNorv::RangeWithNewSeed(0, int(parts.size())))];
}

void UserCarData::RandomiseCar(engine::Ref<Vehicle> vehicle) {
  Descriptor look(*vehicle);
  // A type without another owned part keeps its present one. The look is applied once after the
  // loop, so listeners get one event, not one for each type.
  for (const PartType type : cosmeticTypes)
    if (const Row<DPart> part = RandomisePart(look, type)) look.SetPart(part);
  SetVisualsChanged(look, vehicle);
}

void UserCarData::RandomiseCar(engine::Ref<Vehicle> vehicle, PartType partType, const std::vector<Row<DPart>>& partsToSelectFrom) {
  const bool isCosmetic = std::ranges::count(cosmeticTypes, partType);
  // Other types are ignored without an event, as they change more than the look.
  if (!isCosmetic) return;
  Descriptor look(*vehicle);
  const Row<DPart> part = RandomisePart(look, partType, partsToSelectFrom);
  if (!part) return;
  look.SetPart(part);
  SetVisualsChanged(look, vehicle);
}

// ---- the saved look

void UserCarData::SendChangedVisualsToServer(const Callback& callback) {
  const Row<DServerCall> call = Data_Common::ServerCalls().carCosmetics();
  // Call checks this as well, but only after the preview would have been undone. Checking first
  // lets the player keep the preview if the request can't be sent.
  if (!call->CanStartCall()) return callback(nullptr, ErrorCode::CALL_ERROR_ID_CALL_IN_PROGRESS);
  // Keeps an unowned part out of the request. With a null vehicle, only the edited look changes,
  // not the car on screen.
  UndoPreviewPart(nullptr);
  if (!HasCustomiseDataChanged()) return callback(nullptr, ErrorCode::SUCCESS);
  Call(call, {guid, tempCustomiseData->Serialize()}, callback, &UserCarData::OnVisualsSaved);
}

void UserCarData::OnVisualsSaved(Row<DServerCall> item, int error, const Callback& callback) {
  if (error == ErrorCode::SUCCESS) previewPart = PartType::None;
  else ShowUnhandledError(item, error);
  ParseDetails(item, error);  // the edited look stays, since the player may have changed it further in the meantime
  callback(item, error);
}

void UserCarData::SetNewCarVisualsFromServer(Descriptor descriptor, engine::Ref<Vehicle> vehicle) {
  // Gives each cosmetic type an explicit entry, so that the stored look names the none part where
  // the server sent nothing.
  for (const PartType type : cosmeticTypes)
    if (!descriptor.IsSet(type)) descriptor.SetPart(DPart::GetNonePart(type));
  // Set before ResetCarVisuals, whose event makes listeners read the current look.
  carCustomiseData = descriptor;
  ResetCarVisuals();  // otherwise the edited look would hide looks saved later, for example on another device
  ApplyLook(vehicle, descriptor);
  SetInfoCache();  // stores the look on the device
}

// Files the thumbnail under the edited look if there is one, so it must have been rendered from
// that look.
void UserCarData::SaveCurrentThumb(engine::Owned<engine::Texture> thumb) const {
  CarThumbs::Add(CarCustomiseData(), std::move(thumb));
}
