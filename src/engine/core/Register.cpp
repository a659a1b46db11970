#include "engine/core/Register.h"

namespace engine {

static std::map<std::string_view, const ComponentName*>& Names() {
  static std::map<std::string_view, const ComponentName*> names;
  return names;
}

ComponentName::ComponentName(const char* name, const std::type_info& type, Adder add) : name(name), type(type), add(add) {
  Names()[name] = this;
}
const ComponentName* ComponentName::Find(std::string_view name) {
  auto found = Names().find(name);
  return found == Names().end() ? nullptr : found->second;
}
const ComponentName* ComponentName::Find(const std::type_info& type) {
  for (auto& [name, entry] : Names())
    if (entry->type == type) return entry;
  return nullptr;
}
std::vector<const ComponentName*> ComponentName::All() {
  std::vector<const ComponentName*> all;
  for (auto& [name, entry] : Names()) all.push_back(entry);
  return all;
}

}  // namespace engine
