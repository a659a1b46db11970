#pragma once
#include <map>
#include "core/MonoSingleton.h"
#include "engine/interface/Button.h"
#include "toolkit/framework/UIPopupBase.h"

// Makes, stacks and ends popups. Each stands in a wrapper under one container over the screens; the topmost one is current
// and gets the back key. One transparent blocker lies behind the panel of the topmost modal popup and takes the touches
// beside it.
class UIPopupManager : public MonoSingleton<UIPopupManager> {
 public:
  // None when one of that type is open and duplicates aren't allowed. Not activated at once, it waits for ActivatePopup.
  template <class T>
  static engine::Ref<T> CreatePopup(UIPopupType type, bool activateImmediately = true, bool allowDuplicates = false) {
    engine::Ref<UIPopupManager> me = Instance();
    return me ? me->Create(type, activateImmediately, allowDuplicates).template As<T>() : nullptr;
  }
  // For the game itself, which doesn't know the classes of popups: each says at its OpenWith what it wants to be given. None when
  // one of that type is open; then nobody is called.
  static engine::Ref<UIPopupBase> Open(UIPopupType type, const std::any& shown = {}, UIPopupBase::ClosedCallback closed = {});
  void ActivatePopup(engine::Ref<UIPopupBase> popup);
  void SetPopupAsCurrent(engine::Ref<UIPopupBase> popup);  // to the top
  void SetPopupAsFirst(engine::Ref<UIPopupBase> popup);    // to the bottom
  void OnPopupClosed(engine::Ref<UIPopupBase> popup);      // its animation has ended: takes it out, calls back, destroys it
  static void CloseAllActivePopups();                      // at once, the newest first; every callback is called
  static void CloseAllActivePopupsOfType(UIPopupType type);
  static void CloseAllActivePopupsExceptType(UIPopupType type);
  void MakeRoom(UIPopupType type);  // closes those that go when another one comes
  static bool HandleBackButton();   // true: a popup took it, whatever it did with it
  // s of real time; input is locked meanwhile
  static engine::Ref<engine::Tween> DelayPopupShow(engine::Ref<UIPopupBase> popup, float delay);

  int ForcePopupsToBack();  // behind the screens; gives the old place for SetPopupSiblingIndex
  void ForcePopupsToFront();
  void SetPopupSiblingIndex(int index);
  engine::Ref<UIPopupBase> GetPopupInstance(UIPopupType type) const;  // the topmost one
  template <class T> engine::Ref<T> GetPopupInstance(UIPopupType type) const { return GetPopupInstance(type).template As<T>(); }
  const std::vector<engine::Ref<UIPopupBase>>& ActivePopups() const { return activePopups; }  // the lowest first
  engine::Ref<UIPopupBase> CurrentPopup() const { return activePopups.empty() ? nullptr : activePopups.back(); }
  engine::Ref<engine::Transform> PopupContainer() const;
  static bool IsAnyPopupOpen();
  bool IsPopupOpen(UIPopupType type) const;
  engine::Event<> onPopupCreated;
  static engine::Static<std::function<bool()>> onCheckCanTouchBeside;  // a touch beside a popup may close it now; none: it may

  void AtFirstFrame() override;

 protected:
  void OnAwake() override;
  void OnDestroyed() override {}

 private:
  engine::Ref<UIPopupBase> Create(UIPopupType type, bool activateImmediately, bool allowDuplicates);
  engine::Ref<engine::SceneObject> MakeContainer(const std::string& name, engine::Ref<engine::SceneObject> parent);
  engine::SceneObject& WrapperOf(UIPopupBase& popup) const;
  void PlaceContainer();
  void MakeModal();
  bool PushModal(engine::Ref<UIPopupBase> popup);
  void PopModal();
  void OnModalClick();
  static engine::Routine DestroyOnceCovered(engine::Ref<engine::SceneObject> wrapper);
  void OnDestroyedPopup(engine::Ref<UIPopupBase> popup);
  template <class Fits> static void CloseWhere(Fits fits);

  std::map<UIPopupType, std::string> popupTemplates;  // paths
  std::vector<engine::Ref<UIPopupBase>> activePopups;
  engine::Ref<engine::SceneObject> popupContainer;
  bool areBehindScreens = false;  // the pause menu covers them
  engine::Ref<engine::Button> modalButton;
  engine::Ref<UIPopupBase> modalTarget;
};
