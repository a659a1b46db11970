#pragma once
#include <string_view>
#include <typeinfo>
#include "engine/core/Scene.h"

namespace engine {

// Registers a component class by name, for templates and lookups: REGISTER(Image); in its source file.
#define REGISTER(Class)                                       \
  static const engine::ComponentRegistration register##Class( \
      #Class, typeid(Class), [](engine::SceneObject& o) -> engine::Component* { return o.Add<Class>().Get(); })

// A registered component class.
class ComponentRegistration {
 public:
  using Adder = Component* (*)(SceneObject& object);
  ComponentRegistration(const char* name, const std::type_info& type, Adder add);

  // Null if no such class is registered
  static const ComponentRegistration* Find(std::string_view name);
  static const ComponentRegistration* Find(const std::type_info& type);

  const std::string_view name;
  const std::type_info& type;
  const Adder add;  // adds an instance to an object
};

}  // namespace engine
