#include "engine/core/Event.h"

namespace engine {

void EventBase::Listen(const Listener& listener) {
  if (!depth && listeners.size() == listeners.capacity()) Tidy();  // or the dead pile up in a quiet event
  listeners.push_back(listener);
}
void EventBase::Leave(const Listener& gone) {
  const auto last = std::find_if(
      listeners.rbegin(), listeners.rend(), [&](const Listener& l) { return l.object == gone.object && l.call == gone.call; });
  if (last != listeners.rend()) last->call = nullptr;
  if (!depth) Tidy();
}
void EventBase::RemoveAll() {
  for (auto& l : listeners) l.call = nullptr;
  if (!depth) Tidy();
}
void EventBase::Tidy() {
  std::erase_if(listeners, [](const Listener& l) { return !l.IsThere(); });
}

}  // namespace engine
