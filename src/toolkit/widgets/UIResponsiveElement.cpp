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
  if (IsRootResponsiveElement()) LayOutAll(rect);  // first the layout of the templates, on which all elements depend
  for (auto& element : object->All<UIResponsiveElement>(Scope::Descendants)) {  // begins with this one
    element->mDirty = false;
    element->OnResponsiveLayout();
  }
}
void UIResponsiveElement::UpdateLayoutOrMarkAsDirty() {
  if (object->IsActive()) UpdateResponsiveLayoutImmediately();
  else mDirty = true;
}
void UIResponsiveElement::AtCreation() {
  UpdateResponsiveLayoutImmediately();
  Canvas::resized.Add<&UIResponsiveElement::AtCanvasResized>(this);
}
void UIResponsiveElement::AtCanvasResized(bool) {
  if (IsRootResponsiveElement()) UpdateLayoutOrMarkAsDirty();
  else mDirty = true;  // the root also updates this element, unless it is inactive: then AtEnable does it
}
