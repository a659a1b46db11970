#include "engine/core/Object.h"
#include <cxxabi.h>
#include <mutex>
#include "engine/core/World.h"

namespace engine {

// The generation of a slot is odd while its object exists: creation and destruction each add 1.
std::atomic<uint32_t> Identity::generations[slotCount];
static uint32_t freeSlots[Identity::slotCount];  // a stack of slots for reuse
static uint32_t freeSlotCount = 0;
static uint32_t unusedSlot = 1;  // first of the slots that were never used. Slot 0 stays unused: see Identity
// Guards the slots and World::pendingDeletion, since worker threads create and destroy meshes and textures.
static constinit std::mutex objectMutex;

Object::Object() {
  std::lock_guard lock(objectMutex);
  if (!freeSlotCount && unusedSlot == Identity::slotCount) throw std::length_error("too many objects");
  if (freeSlotCount) id.slot = freeSlots[--freeSlotCount];
  else id.slot = unusedSlot++;
  id.generation = ++Identity::generations[id.slot];
}

void Object::InvalidateRefs() {
  if (!id.IsAlive()) return;  // needs no lock: only its owner destroys an object, so no other thread can do it meanwhile
  std::lock_guard lock(objectMutex);
  ++Identity::generations[id.slot];
  freeSlots[freeSlotCount++] = id.slot;
}

void DeleteLater(Object* object) {
  object->InvalidateRefs();
  std::lock_guard lock(objectMutex);
  world.pendingDeletion.push_back(object);
}

std::vector<Object*> TakePendingDeletion() {
  std::lock_guard lock(objectMutex);
  return std::exchange(world.pendingDeletion, {});
}

std::string ClassName(const std::type_info& type) {
  std::unique_ptr<char, void (*)(void*)> demangled(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), std::free);
  std::string name = demangled ? demangled.get() : type.name();
  return name.substr(name.rfind(':', name.find('<')) + 1);  // "engine::Static<a::B>": "Static<a::B>"
}

void ThrowNullReference(const std::type_info& type) {
  throw std::logic_error("a reference to " + ClassName(type) + " was used while it was null");
}
void ThrowDestroyedReference(const std::type_info& type) {
  throw std::logic_error("a reference to " + ClassName(type) + " was used after its destruction");
}

}  // namespace engine
