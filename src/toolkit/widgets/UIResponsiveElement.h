#pragma once
#include "engine/interface/Canvas.h"

// Base of components whose layouts depend on each other: the topmost one of a hierarchy updates its own layout, then that of all
// others, from top to bottom. One that depends on nothing else is a UIResponsiveListener.
class UIResponsiveElement : public engine::RectPart {
 public:
  void UpdateResponsiveLayoutImmediately();
  void UpdateResponsiveLayoutIfRequired() {
    if (mDirty) UpdateResponsiveLayoutImmediately();
  }
  void UpdateLayoutOrMarkAsDirty();
  engine::Ref<UIResponsiveElement> RootResponsiveElement();
  bool IsRootResponsiveElement() { return RootResponsiveElement() == engine::Ref(this); }

  void AtCreation() override;
  void AtEnable() override { UpdateResponsiveLayoutIfRequired(); }
  void AtDisable() override { mDirty = true; }
  void AtDestruction() override;
  void AtParentChanged() override {
    mRootElement = nullptr;
    UpdateLayoutOrMarkAsDirty();
  }

  // ---- not called by the game yet
  bool IsResponsiveLayoutDirty() const { return mDirty; }

 protected:
  virtual void OnResponsiveLayout() = 0;

 private:
  void AtCanvasResized(bool isRotated);
  bool mDirty = false;
  engine::Ref<UIResponsiveElement> mRootElement;
};
