#pragma once
#include "engine/core/Value.h"
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIModule.h"
#include "toolkit/framework/UIPopupBase.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/Toggles.h"

namespace UI::Popups {

// The panel with all built-in avatars.
class MoreAvatarsModule : public UIModule {
 public:
  engine::Callback<int> OnAvatarSelected;  // from 0
  void OnCloseButtonPressed() { SetVisible(false, Transition::Animated); }
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::SceneObject> avatarButton;  // the template
  std::vector<engine::Subscription> clickSubscriptions;
};

// Lets the player choose an avatar, and one of the names that the server offers.
class NameGeneratorPopup : public UIPopupBase {
 public:
  // When more than MaxNames have been loaded, the oldest NamesToRemove are dropped.
  static constexpr int SlotCount = 3, MaxNames = 44, NamesToRemove = 15;
  // Returns null if the popup is open already.
  static engine::Ref<NameGeneratorPopup> ShowNameGeneratorPopup(const ClosedCallback& callback, bool backButtonAllowed);
  void Initialise(const ClosedCallback& callback, bool backButtonAllowed);
  bool UserHasConfirmed() const { return userHasConfirmed; }

  void RandomiseNames();  // shows one more name
  void OnPressMore() { moreAvatarsModule->SetVisible(true, Transition::Animated); }
  void OnPressConfirm();
  void HandleBackButton() override;
  void Declare(engine::Declaration& d) override;

 private:
  void GetNames();
  void OnPageReturned(Row<DServerCall> item, int error);
  void OnFailureSeen();
  void ShowNextNames();
  void OnPressSelectName(int index);
  void OnPressChangeAvatar(int index);
  void ShowAvatars(int first);
  void SetAvatarScale(int index);  // enlarges the selected avatar
  void OnSetNameSuccess(Row<DServerCall> item, int error);
  void OnSetAvatarSuccess(Row<DServerCall> item, int error);

  engine::Ref<KovraToggleController> toggleName, toggleAvatar;
  // The labels of each slot, and those that it shows while selected.
  std::vector<engine::Ref<engine::TextLabel>> namesText, namesTextOn;
  std::vector<engine::Ref<engine::RawImage>> avatarImages;
  engine::Ref<MoreAvatarsModule> moreAvatarsModule;
  engine::Ref<KovraButton> btnRandomise, btnNext, btnBack;

  static engine::Static<int> pageIndex;  // next page to request; continues when the popup opens again
  engine::Value::List namesList;
  int nameIndex = -1;  // index of the first slot's name in namesList
  // selectedNameIndex counts the slots, selectedAvatarIndex all avatars. avatarIndexOffset is the avatar in the first slot.
  // namesCycledCount: how many names the player has looked through, for analytics.
  int selectedNameIndex = -1, selectedAvatarIndex = -1, avatarIndexOffset = 0, namesCycledCount = 0;
  bool fetchingNames = false, fetchFailedFirstAttempt = false, backButtonAllowed = true, userHasConfirmed = false;
};

}  // namespace UI::Popups
