#pragma once
#include <string_view>
#include <typeinfo>
#include <vector>
#include "engine/core/Scene.h"

namespace engine {

// Registers a component class by name, for templates and lookups: REGISTER(Image); in its source file.
#define REGISTER(Class)                                       \
  static const engine::ComponentRegistration register##Class( \
      #Class, typeid(Class), [](engine::SceneObject& o) -> engine::Component* { return o.Add<Class>().Get(); })

// What is known of a registered component class: its name, its type, and how to add an instance to an object.
class ComponentRegistration {
 public:
  using Adder = Component* (*)(SceneObject&);
  ComponentRegistration(const char* name, const std::type_info& type, Adder add);

  static const ComponentRegistration* Find(std::string_view name);  // null if no such class is registered
  static const ComponentRegistration* Find(const std::type_info& type);
  static std::vector<const ComponentRegistration*> All();

  std::string_view name;
  const std::type_info& type;
  Adder add;
};

}  // namespace engine
