#include "engine/core/Event.h"

namespace engine {

void EventBase::AddListener(const Listener& listener) {
  // Each call of the event removes invalid listeners. If it is never called, they would accumulate without this line. Removing them
  // takes time, so it is only done when the list would need more memory.
  if (listeners.size() == listeners.capacity()) RemoveInvalidListeners();
  listeners.push_back(listener);
}

void EventBase::RemoveListener(const Listener& removed) {
  // If a listener was added twice, this removes the later entry.
  const auto last = std::find_if(listeners.rbegin(), listeners.rend(),
      [&](const Listener& listener) { return listener.object == removed.object && listener.call == removed.call; });
  if (last != listeners.rend()) last->call = nullptr;
  RemoveInvalidListeners();
}

void EventBase::RemoveAll() {
  for (auto& listener : listeners) listener.call = nullptr;
  RemoveInvalidListeners();
}

void EventBase::RemoveInvalidListeners() {
  if (depth > 0) return;  // the calls in progress refer to listeners by their index
  std::erase_if(listeners, [](const Listener& listener) { return !listener.IsValid(); });
}

}  // namespace engine
