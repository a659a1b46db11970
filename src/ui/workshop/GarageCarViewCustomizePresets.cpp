/*
 * Saves, buys room for and deletes presets. Each action sends a call to the server under a spinner
 * and continues in its own On... method. If no slot is free, saving turns into a purchase, and
 * mTryingToSavePreset carries the intention across the question and the answer.
 */
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "game/vehicle/assembly/VehicleThumbnails.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/Spinner.h"
#include "ui/workshop/GarageCarViewCustomize.h"
#include "ui/workshop/GarageCustomizePresetSelector.h"

using namespace engine;
using KovraEngine::Vehicles::VehicleThumbnails;
using UI::Popups::MessagePopup;

// The part of GarageCarViewCustomize for presets, the looks that the player has saved. The profile calls them favourites.

// Unlike for other calls, the profile doesn't show the errors of the calls for presets.
static void ShowErrorIfAny(Row<DServerCall> item, int error) {
  if (error != ErrorCode::SUCCESS) ShowUnhandledError(item, error);
}

void GarageCarViewCustomize::TrySavePreset() {
  if (!mVehicle) return;
  // Set before the check for a slot, because OnPresetSlotPurchased uses it to call this method
  // again.
  mTryingToSavePreset = true;
  if (!Data()->IsFavouriteSlotAvailable()) return ShowFavoriteSlotPurchasePopup();
  UI::Spinner::Show();
  // Released when this method returns; AddFavourite receives only a pointer to it.
  const Owned<Texture> picture = VehicleThumbnails::CaptureFavouriteThumb(mVehicle);
  Data()->AddFavourite(Data()->CarCustomiseData(), picture.get(), To<&GarageCarViewCustomize::OnPresetAdded>(this));
}

void GarageCarViewCustomize::OnPresetAdded(Row<DServerCall> item, int error) {
  // The spinner and the error come before IsOver, since they have to be dealt with even if the
  // player has left.
  UI::Spinner::Hide();
  ShowErrorIfAny(item, error);
  if (IsOver()) return;
  mTryingToSavePreset = false;
  RefreshPresetSaveAndResetButtons();
  if (error == ErrorCode::SUCCESS) GotoPresetsView();
}

static bool IsConfirmed(Ref<UIPopupBase> question) {
  return question.As<MessagePopup>()->Response() == MessagePopup::MessageResponse::Confirm;
}

void GarageCarViewCustomize::ShowFavoriteSlotPurchasePopup() {
  const auto onAnswered = [this](Ref<UIPopupBase> popup) {
    if (IsOver()) return;
    // After a refusal the flag is cleared, so that a slot bought later from the list doesn't save
    // the look unexpectedly.
    if (IsConfirmed(popup)) BuyPresetSlot();
    else mTryingToSavePreset = false;
  };
  const std::string price = std::to_string(Data()->GetNextFavouriteSlotCost());
  MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Garage_IncreaseFavoriteSlots(), To(this, onAnswered), {price});
}

void GarageCarViewCustomize::BuyPresetSlot() {
  UI::Spinner::Show();
  Data()->PurchaseNewFavouriteSlot(To<&GarageCarViewCustomize::OnPresetSlotPurchased>(this));
}

void GarageCarViewCustomize::OnPresetSlotPurchased(Row<DServerCall> item, int error) {
  UI::Spinner::Hide();
  ShowErrorIfAny(item, error);
  if (IsOver()) return;
  // The purchase may also have started at the signs, where the list isn't shown and needs no
  // refresh.
  if (m_PresetSelector->IsShown()) {
    m_PresetSelector->RefreshData();
    m_PresetSelector->ScrollToLastItem();
  }
  // Cleared whatever the answer, so a failed purchase ends the saving. After a success with the
  // flag set, TrySavePreset starts afresh and sets it again.
  const bool wasSaving = std::exchange(mTryingToSavePreset, false);
  if (wasSaving && error == ErrorCode::SUCCESS) TrySavePreset();
}

void GarageCarViewCustomize::DeletePreset(int index) {
  const auto deletePreset = [this, index](Ref<UIPopupBase> popup) {
    if (IsOver() || !IsConfirmed(popup)) return;
    UI::Spinner::Show();
    Data()->RemoveFavorite(index, To<&GarageCarViewCustomize::OnPresetDeleted>(this));
  };
  MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Garage_DeleteFavorite(), To(this, deletePreset));
}

void GarageCarViewCustomize::OnPresetDeleted(Row<DServerCall> item, int error) {
  UI::Spinner::Hide();
  ShowErrorIfAny(item, error);
  // Renews the list only if it is still open; otherwise the answer would pull the player back to
  // it from another view.
  if (!IsOver() && mCurrentState == State::Presets) GotoPresetsView();
}
