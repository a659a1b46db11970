#pragma once
#include "engine/interface/Canvas.h"

// Base of components whose layouts depend on each other: the root, which is the topmost one of a hierarchy, updates its own layout,
// then that of all others, from top to bottom. A component that doesn't depend on others is a UIResponsiveListener instead.
class UIResponsiveElement : public engine::RectPart {
 public:
  void UpdateResponsiveLayoutImmediately();  // updates the layout of this element and all active elements below it
  void UpdateResponsiveLayoutIfRequired() {
    if (mDirty) UpdateResponsiveLayoutImmediately();
  }
  void UpdateLayoutOrMarkAsDirty();                          // an inactive element is updated once it is active
  engine::Ref<UIResponsiveElement> RootResponsiveElement();  // this element, if there is none above it
  bool IsRootResponsiveElement() { return RootResponsiveElement() == engine::Ref(this); }

  void AtCreation() override;
  void AtEnable() override { UpdateResponsiveLayoutIfRequired(); }
  void AtDisable() override { mDirty = true; }  // the layout may change while the element is inactive
  void AtParentChanged() override { UpdateLayoutOrMarkAsDirty(); }

  // ---- not called by the game yet
  bool IsResponsiveLayoutDirty() const { return mDirty; }

 protected:
  virtual void OnResponsiveLayout() = 0;  // updates this element's own layout; the elements above it are up to date

 private:
  void AtCanvasResized(bool isRotated);
  bool mDirty = false;  // the layout may be out of date
};
