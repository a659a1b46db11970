#pragma once
#include "engine/core/Value.h"
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIModule.h"
#include "toolkit/framework/UIPopupBase.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/Toggles.h"

namespace UI::Popups {

// Every picture that the game has for players.
class MoreAvatarsModule : public UIModule {
 public:
  engine::Callback<int> OnAvatarSelected;  // from 0
  void OnCloseButtonPressed() { SetVisible(false, false); }
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::SceneObject> avatarButton;  // the template
  std::vector<engine::Subscription> clicks;
};

// A player without another account chooses a name of those that the server has kept free, and a face.
class NameGeneratorPopup : public UIPopupBase {
 public:
  static constexpr int Slots = 3, MostNames = 44, NamesDropped = 15;  // dropped at once, when there are more than that
  // none: it is open
  static engine::Ref<NameGeneratorPopup> ShowNameGeneratorPopup(const ClosedCallback& callback, bool backButtonAllowed);
  void Initialise(const ClosedCallback& callback, bool backButtonAllowed);
  bool UserHasConfirmed() const { return userHasConfirmed; }

  void RandomiseNames();
  void OnPressMore() { moreAvatarsModule->SetVisible(true, false); }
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
  void SetAvatarScale(int index);  // the chosen one is larger
  void OnSetNameSuccess(Row<DServerCall> item, int error);
  void OnSetAvatarSuccess(Row<DServerCall> item, int error);

  engine::Ref<KovraToggleController> toggleName, toggleAvatar;
  std::vector<engine::Ref<engine::TextLabel>> namesText, namesTextOn;  // of a slot, and while it is selected
  std::vector<engine::Ref<engine::RawImage>> avatarImages;
  engine::Ref<MoreAvatarsModule> moreAvatarsModule;
  engine::Ref<KovraButton> btnRandomise, btnNext, btnBack;

  static engine::Static<int> pageIndex;  // the next to ask for; goes on when the popup opens again
  engine::Value::List namesList;
  int nameIndex = -1;  // in the list, of the first slot
  int selectedNameIndex = -1, selectedAvatarIndex = -1, avatarIndexOffset = 0, namesCycledCount = 0;
  bool fetchingNames = false, fetchFailedFirstAttempt = false, backButtonAllowed = true, userHasConfirmed = false;
};

}  // namespace UI::Popups
