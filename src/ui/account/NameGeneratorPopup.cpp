/*
 * Offers names and avatars in three slots each, and stores the chosen pair on the server. Names
 * arrive in pages: GetNames requests one, OnPageReturned hands it to AddNames, and ShowNextNames
 * moves through the list and asks for more before it runs out. nameIndex and selectedNameIndex
 * together point to the chosen name, so code that scrolls or removes names has to adjust them.
 * Confirming stores first the name and then the avatar, and ends in Finish. Answers can arrive
 * after the popup has gone, hence the checks of IsDestroyed.
 */
#include "ui/account/NameGeneratorPopup.h"
#include "core/RandomNorv.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "game/services/AnalyticsUtilities.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/home/HomeRaceModule.h"
#include "ui/home/HomeScreen.h"
#include "ui/home/RaceListModule.h"

using namespace engine;

namespace UI::Popups {

REGISTER(NameGeneratorPopup);

Static<int> NameGeneratorPopup::pageIndex{1};

void NameGeneratorPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(toggleName);
  FIELD(toggleAvatar);
  FIELD(namesText);
  FIELD(namesTextOn);
  FIELD(avatarImages);
  FIELD(moreAvatarsModule);
  FIELD(btnRandomise);
  FIELD(btnNext);
  FIELD(btnBack);
  CALL(RandomiseNames);
  CALL(OnPressMore);
  CALL(OnPressConfirm);
  CALL(HandleBackButton);
}

Ref<NameGeneratorPopup> NameGeneratorPopup::ShowNameGeneratorPopup(const ClosedCallback& callback, bool backButtonAllowed) {
  Ref<NameGeneratorPopup> popup = UIPopupManager::CreatePopup<NameGeneratorPopup>(UIPopupType::NameGenerator);
  if (popup) popup->Initialise(callback, backButtonAllowed);
  return popup;
}

void NameGeneratorPopup::Initialise(const ClosedCallback& callback, bool allowBackButton) {
  OnInitialise(callback);
  backButtonAllowed = allowBackButton;
  SetAllowModalClickToClose(false);

  moreAvatarsModule->SetVisible(false, Transition::Instant);
  moreAvatarsModule->OnAvatarSelected = To<&NameGeneratorPopup::SelectAvatar>(this);
  // Both buttons stay hidden until AddNames has received the first names.
  btnNext->object->SetActive(false);
  btnBack->object->SetActive(false);

  constexpr int middleSlot = 1;
  toggleName->Setup(To<&NameGeneratorPopup::OnPressSelectName>(this), /*indexToSelect=*/middleSlot);
  selectedNameIndex = middleSlot;
  toggleName->object->SetActive(false);  // hidden until names have been loaded
  toggleAvatar->Setup(To<&NameGeneratorPopup::OnPressChangeAvatar>(this), /*indexToSelect=*/0);
  // Starts at a random avatar. With 20 avatars the upper bound is 17; with 3 or fewer, max keeps
  // it at 1 instead of 0 or less.
  SelectAvatar(RandomNorv::Range(0, std::max(MoreAvatarsModule::AvatarCount() - SlotCount, 1)));
  GetNames();
}

void NameGeneratorPopup::HandleBackButton() {
  // While the avatar panel is open, the back button closes just the panel, even if the popup
  // itself can't be left.
  if (moreAvatarsModule->IsVisible()) return moreAvatarsModule->SetVisible(false, Transition::Animated);
  if (backButtonAllowed) ClosePopup();
}

// ---- names

void NameGeneratorPopup::GetNames() {
  const Row<DServerCall> call = Data_Common::ServerCalls().nameReserve();
  if (IsDestroyed() || fetchingNames) return;
  if (!call->CanStartCall()) {  // an earlier popup is still waiting for the response
    // Polls only while there is nothing to show. With names in the list, a later scroll calls
    // GetNames again anyway.
    if (namesList.empty()) Tween::Delay(.5f, To<&NameGeneratorPopup::GetNames>(this))->SetUnscaled();
    return;
  }

  // pageIndex advances only once names arrive, so without this flag quick scrolling would request
  // the same page twice.
  fetchingNames = true;
  if (namesList.empty()) Spinner::Show();
  call->Call(Value::List{int(pageIndex)}, To<&NameGeneratorPopup::OnPageReturned>(this));
}

void NameGeneratorPopup::OnPageReturned(Row<DServerCall> item, int error) {
  if (namesList.empty()) Spinner::Hide();  // otherwise the spinner may belong to the player's confirmation
  // Checked only after the spinner is hidden, since the spinner would otherwise outlive a popup
  // that closed during the request.
  if (IsDestroyed()) return;
  fetchingNames = false;
  if (error == ErrorCode::GENERATED_NAME_ALREADY_PICKED) return Finish();  // this player already has a name

  const Value::List& names = item ? item->GetList("results") : Value::List();
  if (error == ErrorCode::SUCCESS && !names.empty()) AddNames(names);
  else RetryOrReportError(item, error);
}

// Requests the names again after a first failure, and reports the next one. A page without names counts as a failure.
void NameGeneratorPopup::RetryOrReportError(Row<DServerCall> item, int error) {
  if (!fetchFailedFirstAttempt) {
    fetchFailedFirstAttempt = true;
    Tween::Delay(.1f, To<&NameGeneratorPopup::GetNames>(this))->SetUnscaled();
    return;
  }
  // Cleared so that a request after this report gets a second attempt of its own.
  fetchFailedFirstAttempt = false;

  const bool isPageEmpty = error == ErrorCode::SUCCESS;
  if (isPageEmpty && !namesList.empty()) return;  // the player can choose from the names of earlier pages
  // An empty page comes with SUCCESS, which says nothing about the problem, so it is reported
  // under a code of its own.
  const int reportedError = isPageEmpty ? int(ErrorCode::NAME_GENERATOR_RETURNED_NO_NAMES) : error;
  ShowUnhandledError(item.Get(), reportedError, {.callback = To<&NameGeneratorPopup::OnFailureSeen>(this)});
}

void NameGeneratorPopup::AddNames(const Value::List& names) {
  // Advances only for a page that brought names; a failed or empty page is requested again under
  // the same number.
  pageIndex += 1;
  namesList.insert(namesList.end(), names.begin(), names.end());
  if (int(namesList.size()) > MaxNames) {
    // Example: with 50 names and nameIndex 35, 15 names go, which leaves 35 names and nameIndex
    // 20, so slot 0 still holds the same name. With nameIndex 6 only 6 go, and with -1 none, so
    // the list can stay above MaxNames for a while.
    const int removed = std::clamp(nameIndex, 0, NamesToRemove);  // only names that the player has seen
    namesList.erase(namesList.begin(), namesList.begin() + removed);
    nameIndex -= removed;
  }
  // Only the first names start the display. Later pages just extend the list, without moving what
  // the player sees.
  if (nameIndex < 0) ShowNextNames();
  btnNext->object->SetActive(true);
  btnBack->object->SetActive(backButtonAllowed);
}

// Closes the popup if there are no names. The home screen will ask again.
void NameGeneratorPopup::OnFailureSeen() {
  if (!IsDestroyed() && namesList.empty()) ClosePopup();
}

// Moves the names up by one slot, together with the selection. If there is no further name yet, only requests more.
void NameGeneratorPopup::ShowNextNames() {
  // Every slot needs a name after the move. From nameIndex 4 the slots would show the names 5, 6
  // and 7, so the list must hold at least 4 + 1 + 3 = 8.
  if (int(namesList.size()) < nameIndex + 1 + SlotCount) return GetNames();
  if (nameIndex >= 0) {
    // The selection follows its name from slot 2 to 1, or from 1 to 0. A name selected in slot 0
    // scrolls out of view, and the selection passes to the name that replaces it. The first
    // display skips this, so the middle slot stays selected.
    selectedNameIndex = std::max(selectedNameIndex - 1, 0);
    toggleName->ChangeIndex(selectedNameIndex);
  }
  toggleName->object->SetActive(true);

  ++nameIndex;
  ++namesCycledCount;
  ScrollNames();

  constexpr int reserve = 10;  // names that are loaded in advance
  // With 20 names, this asks for more from nameIndex 10 on. GetNames ignores the request if one is
  // already under way.
  if (nameIndex >= int(namesList.size()) - reserve) GetNames();
}

// Lets the element slide up to its present position.
static void SlideUpFrom(float distanceBelow, engine::RectTransform& element) {
  // Finishes a slide that is still running, so that the position read below is the resting place.
  // Otherwise quick scrolling would shift the element a little further each time.
  Tween::CompleteAndKillAll(&element);
  const float startY = element.AnchoredPosition().y - distanceBelow;
  // From makes startY the start of the movement and the present position its end.
  Tween::AnchorMoveY(&element, startY, .3f)->SetEase(Ease::OutCirc)->From()->SetUnscaled();
}

void NameGeneratorPopup::ScrollNames() {
  constexpr float slotDistance = 120;    // units between the centres of two slots
  constexpr float newNameDistance = 96;  // units; the name in the last slot is new, and appears just below the list
  for (int slot = 0; slot < SlotCount; ++slot) {
    const std::string name = namesList.at(size_t(nameIndex + slot))["display"].AsText();
    const bool isNewName = slot == SlotCount - 1;
    // Both labels of a slot need the name, because the selection can change at any time and
    // decides which one is visible.
    for (auto* labels : {&namesText, &namesTextOn}) {
      const Ref<TextLabel> label = labels->at(size_t(slot));
      label->SetText(name);
      SlideUpFrom(isNewName ? newNameDistance : slotDistance, RectOf(*label->object->Parent()));  // includes the selection mark
    }
  }
}

void NameGeneratorPopup::RandomiseNames() {
  btnRandomise->SetInteractable(false);
  ShowNextNames();
  // Slightly longer than the slide of .3 s, so the next press comes after the names have come to
  // rest.
  Tween::Delay(.35f, To(this, [button = btnRandomise] {
    if (button) button->SetInteractable(true);
  }))->SetUnscaled();
}

void NameGeneratorPopup::OnPressSelectName(int slot) {
  selectedNameIndex = slot;
  Data_Audio::sounds().UISmallClick()->Play();
}

// ---- avatars

int NameGeneratorPopup::AvatarIn(int slot) const { return (avatarIndexOffset + slot) % MoreAvatarsModule::AvatarCount(); }

// Wraps around at the end: with 20 avatars and first = 19, the slots show the avatars 19, 0 and 1.
void NameGeneratorPopup::ShowAvatars(int first) {
  avatarIndexOffset = first;
  for (int slot = 0; slot < SlotCount; ++slot)
    avatarImages.at(size_t(slot))->SetTexture(MoreAvatarsModule::LoadAvatar(AvatarIn(slot)));
}

void NameGeneratorPopup::SelectAvatar(int index) {
  ShowAvatars(index);
  SetAvatarScale(/*selectedSlot=*/0);
  toggleAvatar->ChangeIndex(0);
  selectedAvatarIndex = index;
}

void NameGeneratorPopup::SetAvatarScale(int selectedSlot) {
  for (int slot = 0; slot < SlotCount; ++slot) {
    engine::RectTransform& frame = RectOf(*avatarImages.at(size_t(slot))->object->Parent());
    // Stops a running change of size where it is, so that the new one continues from the present
    // size without a jump.
    Tween::KillAll(&frame);
    Tween::Scale(&frame, slot == selectedSlot ? 1.2f : 1, .2f)->SetUnscaled();
  }
}

void NameGeneratorPopup::OnPressChangeAvatar(int slot) {
  SetAvatarScale(slot);
  selectedAvatarIndex = AvatarIn(slot);
  Data_Audio::sounds().UISmallClick()->Play();
}

// ---- confirmation

void NameGeneratorPopup::OnPressConfirm() {
  // Names may have arrived without being shown: with fewer than SlotCount of them, nameIndex is
  // still -1.
  if (nameIndex < 0 || selectedNameIndex < 0) return LogError("User hasn't selected a name!");
  Analytics::Utilities::COUNT = namesCycledCount;  // sent with the analytics event below
  Data_Common::Tracking().Event_Social_Select()->LogEvent();

  Spinner::Show();
  // The slot counts from the first visible name: nameIndex 5 and slot 1 mean entry 6 of the list.
  const Value& name = namesList.at(size_t(nameIndex + selectedNameIndex));
  Storage::User().SetGuestName(
      name["firstID"].AsInt(), name["lastID"].AsInt(), name["versionID"].AsInt(), To<&NameGeneratorPopup::OnSetNameSuccess>(this));
}

void NameGeneratorPopup::OnSetNameSuccess(Row<DServerCall> item, int error) {
  if (error == ErrorCode::NAME_ALREADY_PICKED) return Finish();  // this player already has a name: an earlier answer was lost
  if (error != ErrorCode::SUCCESS) {
    Spinner::Hide();
    return ShowUnhandledError(item.Get(), error);
  }
  // Sent only once the name is stored. The spinner from OnPressConfirm stays up across both calls.
  Storage::User().SetInBuiltAvatar(selectedAvatarIndex, To<&NameGeneratorPopup::OnSetAvatarSuccess>(this));
}

// After an error the popup stays open, and another press on confirm starts again with the name.
void NameGeneratorPopup::OnSetAvatarSuccess(Row<DServerCall> item, int error) {
  if (error == ErrorCode::SUCCESS) return Finish();
  Spinner::Hide();
  ShowUnhandledError(item.Get(), error);
}

void NameGeneratorPopup::Finish() {
  Spinner::Hide();
  // The index is static and outlives the popup, so the next popup would otherwise continue at a
  // later page.
  pageIndex = 1;
  // Has to be set before ClosePopup, because the closed callback asks UserHasConfirmed.
  userHasConfirmed = true;
  if (Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>())
    home->RaceModule()->RaceListModule()->RefreshUserInfo();
  // A late answer can find the popup gone; the page index and the home screen are still brought up
  // to date above.
  if (!IsDestroyed()) ClosePopup();
}

}  // namespace UI::Popups
