#pragma once
#include <any>
#include <functional>
#include <map>
#include <string>
#include <vector>
#include "core/MonoSingleton.h"
#include "engine/interface/Button.h"
#include "toolkit/framework/UIPopupBase.h"

// Creates, stacks and destroys popups. Each stands in a wrapper in one container above the screens; the topmost popup is the
// current one and gets the back key. One transparent blocker lies behind the panel of the topmost modal popup and takes the touches
// beside it.
class UIPopupManager : public MonoSingleton<UIPopupManager> {
 public:
  struct CreationOptions {
    bool activateImmediately = true;  // false: the popup waits for ActivatePopup
    bool allowDuplicates = false;     // creates the popup even if one of its type is open
  };
  // Creates a popup and shows it. Returns null if a popup of that type is open and duplicates aren't allowed.
  template <class T> static engine::Ref<T> CreatePopup(UIPopupType type) { return CreatePopup<T>(type, CreationOptions()); }
  template <class T> static engine::Ref<T> CreatePopup(UIPopupType type, CreationOptions options) {
    engine::Ref<UIPopupManager> instance = Instance();
    return instance ? instance->Create(type, options).template As<T>() : nullptr;
  }
  // Opens a popup by its type, for code that doesn't include its class. content: what the OpenWith of that class expects. Returns
  // null, and never calls `closed`, if a popup of that type is open and can't be replaced.
  static engine::Ref<UIPopupBase> Open(UIPopupType type, const std::any& content = {}, UIPopupBase::ClosedCallback closed = {});
  void ActivatePopup(engine::Ref<UIPopupBase> popup);
  // Hides the popup for `delay` s of real time, and locks the input meanwhile.
  static engine::Ref<engine::Tween> DelayPopupShow(engine::Ref<UIPopupBase> popup, float delay);

  // ---- closing popups
  void OnPopupClosed(engine::Ref<UIPopupBase> popup);  // called after the closing animation: removes it, calls back, destroys it
  static void CloseAllActivePopups();                  // closes them immediately, newest first, and calls all their callbacks
  static void CloseAllActivePopupsOfType(UIPopupType type);
  static void CloseAllActivePopupsExceptType(UIPopupType type);
  void CloseReplaceablePopups(UIPopupType type);  // closes popups of this type that a new popup replaces, see IsReplaceable
  static bool HandleBackButton();                 // false: no open popup takes the key, so the screen gets it

  // ---- order
  void SetPopupAsCurrent(engine::Ref<UIPopupBase> popup);  // moves it to the top
  void SetPopupAsFirst(engine::Ref<UIPopupBase> popup);    // moves it to the bottom; can also be called before it is activated
  // The pause menu moves all popups behind the screens. When it closes, it passes the returned index to SetPopupSiblingIndex, which
  // puts them back to their old place.
  int ForcePopupsToBack();
  void SetPopupSiblingIndex(int index);
  void ForcePopupsToFront();  // moves all popups in front of the screens, for errors that must be seen

  // ---- the open popups
  engine::Ref<UIPopupBase> GetPopupInstance(UIPopupType type) const;  // the topmost one
  template <class T> engine::Ref<T> GetPopupInstance(UIPopupType type) const { return GetPopupInstance(type).template As<T>(); }
  // The open popups, from bottom to top.
  const std::vector<engine::Ref<UIPopupBase>>& ActivePopups() const { return activePopups; }
  engine::Ref<UIPopupBase> CurrentPopup() const { return activePopups.empty() ? nullptr : activePopups.back(); }
  engine::Ref<engine::Transform> PopupContainer() const;
  static bool IsAnyPopupOpen();  // false while the topmost popup is closing
  bool IsPopupOpen(UIPopupType type) const;
  // Returns whether a touch beside a popup may close it now. If no function is set, such a touch always closes it.
  static engine::Static<std::function<bool()>> onCheckCanTouchBeside;

  void AtFirstFrame() override { EnsureContainer(); }

  // ---- not called by the game yet
  engine::Event<> onPopupCreated;

 protected:
  void OnAwake() override;
  void OnDestroyed() override {}

 private:
  engine::Ref<UIPopupBase> Create(UIPopupType type, CreationOptions options);
  void EnsureContainer();
  engine::Ref<engine::SceneObject> CreateContainer(const std::string& name, engine::Ref<engine::SceneObject> parent);
  engine::SceneObject& WrapperOf(UIPopupBase& popup) const;
  void OrderContainer();

  // The transparent blocker behind the panel of the topmost modal popup, called "modal" in these names
  void CreateModal();
  bool PushModal(engine::Ref<UIPopupBase> popup);  // moves it behind the popup's panel; false if the popup needs none
  void PopModal();                                 // moves it to the topmost popup that needs it, or hides it if none does
  void OnModalClick();

  static engine::Routine DestroyOnceCovered(engine::Ref<engine::SceneObject> wrapper);
  void OnDestroyedPopup(engine::Ref<UIPopupBase> popup);  // called when a popup is destroyed, whether or not it was closed
  void ForgetDestroyed();
  template <class Predicate> static void CloseWhere(Predicate matches);

  std::map<UIPopupType, std::string> popupTemplates;  // paths
  std::vector<engine::Ref<UIPopupBase>> activePopups;
  engine::Ref<engine::SceneObject> popupContainer;
  bool areBehindScreens = false;            // the pause menu covers them
  engine::Ref<engine::Button> modalButton;  // the blocker
  engine::Ref<UIPopupBase> modalTarget;     // the popup that it belongs to
};
