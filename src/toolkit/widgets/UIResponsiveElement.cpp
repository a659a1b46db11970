#include "toolkit/widgets/UIResponsiveElement.h"

using namespace engine;

Ref<UIResponsiveElement> UIResponsiveElement::RootResponsiveElement() {
  if (mRootElement) return mRootElement;
  mRootElement = this;
  for (Ref<SceneObject> ancestor = object->Parent(); ancestor; ancestor = ancestor->Parent())
    if (Ref<UIResponsiveElement> element = ancestor->Get<UIResponsiveElement>()) mRootElement = element;
  return mRootElement;
}
void UIResponsiveElement::UpdateResponsiveLayoutImmediately() {
  if (IsRootResponsiveElement()) Rebuild(rect);
  for (auto& element : object->All<UIResponsiveElement>(Scope::Descendants)) {
    element->mDirty = false;
    element->OnResponsiveLayout();
  }
}
void UIResponsiveElement::UpdateLayoutOrMarkAsDirty() {
  mDirty = true;
  if (object->IsActive()) UpdateResponsiveLayoutImmediately();
}
void UIResponsiveElement::AtCreation() {
  UpdateResponsiveLayoutImmediately();
  Canvas::Resized.Add<&UIResponsiveElement::AtCanvasResized>(this);
}
void UIResponsiveElement::AtDestruction() { Canvas::Resized.Remove<&UIResponsiveElement::AtCanvasResized>(this); }
void UIResponsiveElement::AtCanvasResized(bool) {
  mDirty = true;
  if (IsRootResponsiveElement()) UpdateLayoutOrMarkAsDirty();  // updates the elements below it, too
}
