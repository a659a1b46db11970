#include "engine/core/CopyContext.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Transform.h"
#include "engine/core/World.h"

namespace engine {

// The slot alone identifies an original: it is only reused after an object is destroyed, and all originals exist while they are
// copied.
Object* CopyOf(const CopyContext& context, Identity original) {
  const auto copy = context.copies.find(original.slot);
  return copy == context.copies.end() ? nullptr : copy->second;
}

Ref<SceneObject> SceneObject::Copy(Ref<SceneObject> newParent) {
  CopyContext context;
  Owned<SceneObject> copy = CopyTree(context);
  // Copies the fields after all objects exist, since fields may refer to any object of the tree.
  for (auto& [original, copiedComponent] : context.components) {
    Declaration source;
    Declaration target;
    original->Declare(source);
    copiedComponent->Declare(target);
    if (!source.isComplete)
      throw std::logic_error(ClassName(typeid(*original)) + "::Declare doesn't call Declare of its base class");
    target.CopyFieldsFrom(source, context);
  }
  for (auto& [original, copiedComponent] : context.components) Invoke<&Component::AtLoaded>(copiedComponent);
  copy->name += "(Clone)";  // some callers search for this name
  return AddToScene(std::move(copy), newParent);
}

Owned<SceneObject> SceneObject::CopyTree(CopyContext& context) {
  Owned<SceneObject> copy = CreateTemplate(name);  // not in a scene yet, so that no callback runs before the tree is complete
  copy->tag = tag;
  copy->layer = layer;
  copy->switchedOn = switchedOn;
  context.copies[Id().slot] = copy.get();
  for (auto& c : components) {
    // The copy already has a plain Transform. AddComponent replaces it if the original has a subclass of Transform.
    const bool existsAlready = c->kind == copy->transform->kind;
    Component* copiedComponent = existsAlready ? copy->transform : copy->AddComponent(*c->kind);
    copiedComponent->enabled = c->enabled;
    context.copies[c->Id().slot] = copiedComponent;
    context.components.push_back({c.get(), copiedComponent});
  }
  for (auto& child : children) {
    copy->children.push_back(child->CopyTree(context));
    copy->children.back()->parent = copy.get();
  }
  return copy;
}

}  // namespace engine
