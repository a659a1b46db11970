#include "engine/core/Register.h"

namespace engine {

// All registrations by name. The map is created at the first call, since other files register their classes before main().
static std::map<std::string_view, const ComponentRegistration*>& Registrations() {
  static std::map<std::string_view, const ComponentRegistration*> registrations;
  return registrations;
}

ComponentRegistration::ComponentRegistration(const char* name, const std::type_info& type, Adder add)
    : name(name), type(type), add(add) {
  const bool isNew = Registrations().emplace(name, this).second;
  // This runs before main(), when nothing listens to the log yet.
  if (!isNew) std::fprintf(stderr, "error: two component classes are called %s; templates only find the first one\n", name);
}

const ComponentRegistration* ComponentRegistration::Find(std::string_view name) {
  auto found = Registrations().find(name);
  return found == Registrations().end() ? nullptr : found->second;
}

const ComponentRegistration* ComponentRegistration::Find(const std::type_info& type) {
  for (auto& [name, registration] : Registrations())
    if (registration->type == type) return registration;
  return nullptr;
}

}  // namespace engine
