#include "toolkit/widgets/UIResponsiveElement.h"

using namespace engine;

Ref<UIResponsiveElement> UIResponsiveElement::RootResponsiveElement() {
  Ref<UIResponsiveElement> root = this;
  for (Ref<SceneObject> ancestor = object->Parent(); ancestor; ancestor = ancestor->Parent())
    if (Ref<UIResponsiveElement> element = ancestor->Get<UIResponsiveElement>()) root = element;
  return root;
}

void UIResponsiveElement::AtCreation() {
  UpdateResponsiveLayoutImmediately();
  Canvas::resized.Add<&UIResponsiveElement::AtCanvasResized>(this);
}

void UIResponsiveElement::AtCanvasResized(bool /*isRotated*/) {
  if (IsRootResponsiveElement()) UpdateLayoutOrMarkAsDirty();  // the root also updates the other elements
}

void UIResponsiveElement::UpdateLayoutOrMarkAsDirty() {
  if (object->IsActive()) UpdateResponsiveLayoutImmediately();
  else mDirty = true;
}

void UIResponsiveElement::UpdateResponsiveLayoutImmediately() {
  if (IsRootResponsiveElement()) LayOutAll(rect);  // applies the layout of the templates, on which all elements depend
  for (auto& element : object->All<UIResponsiveElement>(Scope::Descendants)) {  // this element, then those below it
    element->mDirty = false;
    element->OnResponsiveLayout();
  }
}
