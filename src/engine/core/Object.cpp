#include "engine/core/Object.h"
#include <cxxabi.h>
#include <mutex>
#include "engine/core/World.h"

namespace engine {

std::atomic<uint32_t> Identity::generations[1 << 20];
static uint32_t freeSlots[1 << 20], freeCount = 0, freshSlot = 1;  // freeSlots: stack of slots for reuse
static constinit std::mutex bookkeeping;                           // worker threads create meshes and textures

Object::Object() {
  std::lock_guard lock(bookkeeping);
  if (!freeCount && freshSlot == std::size(freeSlots)) throw std::length_error("too many objects");
  id.slot = freeCount ? freeSlots[--freeCount] : freshSlot++;
  id.generation = ++Identity::generations[id.slot];
}

void Object::Forget() {
  if (!id.IsAlive()) return;
  std::lock_guard lock(bookkeeping);
  ++Identity::generations[id.slot];
  freeSlots[freeCount++] = id.slot;
}

void DeleteLater(Object* object) {
  object->Forget();
  std::lock_guard lock(bookkeeping);
  world.pendingDeletion.push_back(object);
}

std::vector<Object*> TakePendingDeletion() {
  std::lock_guard lock(bookkeeping);
  return std::exchange(world.pendingDeletion, {});
}

std::string ClassName(const std::type_info& type) {
  std::unique_ptr<char, void (*)(void*)> full(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), std::free);
  std::string name = full ? full.get() : type.name();
  return name.substr(name.rfind(':', name.find('<')) + 1);
}

void ThrowNone(const std::type_info& type, bool destroyed) {
  throw std::logic_error("a reference to " + ClassName(type) + " was used " + (destroyed ? "after its destruction" : "while none"));
}

}  // namespace engine
