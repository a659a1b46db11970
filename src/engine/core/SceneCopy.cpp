#include "engine/core/CopyContext.h"
#include "engine/core/Declaration.h"
#include "engine/core/Transform.h"

namespace engine {

// The slot alone identifies an original: it is only reused after an object is destroyed, and all originals exist while they are
// copied.
Object* CopyOf(const CopyContext& context, Identity original) {
  const auto copy = context.copies.find(original.slot);
  return copy == context.copies.end() ? nullptr : copy->second;
}

static void CopyFields(Component& original, Component& copy, const CopyContext& context) {
  Declaration source;
  Declaration target;
  original.Declare(source);
  copy.Declare(target);
  if (!source.isComplete) throw std::logic_error(ClassName(typeid(original)) + "::Declare doesn't call Declare of its base class");
  target.CopyFieldsFrom(source, context);
}

Ref<SceneObject> SceneObject::Copy(Ref<SceneObject> newParent) {
  CopyContext context;
  Owned<SceneObject> tree = CopyTree(context);
  // Fields may refer to any object of the tree, so they are copied once all objects exist.
  for (auto& [original, copy] : context.components) CopyFields(*original, *copy, context);
  for (auto& [original, copy] : context.components) Invoke<&Component::AtLoaded>(copy);
  tree->name += "(Clone)";  // some callers look for this ending
  return AddToScene(std::move(tree), newParent);
}

// Copies the objects and their components, but not the components' fields.
Owned<SceneObject> SceneObject::CopyTree(CopyContext& context) {
  Owned<SceneObject> tree = CreateTemplate(name);  // not in a scene yet, so that no callback runs before the tree is complete
  tree->tag = tag;
  tree->layer = layer;
  tree->switchedOn = switchedOn;
  context.copies[Id().slot] = tree.get();

  for (auto& original : components) {
    // The new object already has a plain Transform. AddComponent replaces it if the original has a subclass of Transform.
    const bool existsAlready = original->componentClass == tree->transform->componentClass;
    Component* copy = existsAlready ? tree->transform : tree->AddComponent(*original->componentClass);
    copy->enabled = original->enabled;
    context.copies[original->Id().slot] = copy;
    context.components.push_back({original.get(), copy});
  }

  for (auto& child : children) {
    tree->children.push_back(child->CopyTree(context));
    tree->children.back()->parent = tree.get();
  }
  return tree;
}

}  // namespace engine
