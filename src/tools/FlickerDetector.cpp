// ./play --headless --screen Home --tap "…" --unsteady: finds glitches of the interface that only last a frame or two.
#include <map>
#include <set>
#include <unordered_map>
#include "engine/core/Core.h"
#include "engine/core/Frame.h"
#include "engine/core/Program.h"
#include "engine/input/Input.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Graphics.h"
#include "engine/window/Screen.h"

using namespace engine;

namespace {

constexpr int maxGlitch = 3;       // frames; players can't read or understand what disappears so soon
constexpr int maxEntrance = 100;   // maximum duration of entrance animations, in frames
constexpr float minJump = 25;      // minimum distance of a jump, in pixels
constexpr float minOpacity = .5f;  // minimum opacity; fading elements appear and disappear below it

// A rectangle with visible contents, of its own or of its children.
struct VisibleElement {
  uint64_t parentKey = 0;
  Vector2 centre{0};
  Vector2 size{0};
  std::string content;    // its text without digits, which may be counting, or the name of its picture
  bool isAtRest = false;  // it was at the same position in the last frame
  float opacity = 0;      // of its most visible part that isn't clipped
  // Returns whether both elements have the same content, position and size, with a tolerance of 2 pixels and 2 % of the width.
  bool Matches(const VisibleElement& other) const {
    return Distance(centre, other.centre) < 2 && Distance(size, other.size) < 2 + .02f * size.x && content == other.content;
  }
};
using Snapshot = std::unordered_map<uint64_t, VisibleElement>;

// The history of a rectangle that was visible at least once.
struct History {
  std::string path;
  bool isDrawn = false;              // has contents of its own, not only children
  int appearedAt = -maxEntrance;     // frame
  int disappearedAt = -maxEntrance;  // frame
  VisibleElement initialState;       // when it last appeared
  int leftAt = 0;                    // frame in which it moved away to start its entrance animation; 0 if it didn't
};

Snapshot snapshot, previousSnapshot, earlierSnapshot;  // of this frame and the two before it
std::unordered_map<uint64_t, History> histories;
std::map<std::pair<std::string, uint64_t>, std::string> faults;  // of this frame, by kind and rectangle
int frame = 0;
int lastInputFrame = 0;
int backgroundCount = 0;        // full-screen backgrounds in this frame, which hide everything below them
bool hasNewBackground = false;  // in this frame

uint64_t KeyOf(const Object& object) { return uint64_t(object.Id().slot) << 32 | object.Id().generation; }

// ---- visible elements

// True if players would notice it.
bool IsVisible(const Graphic& graphic, float opacity) {
  const auto* label = dynamic_cast<const TextLabel*>(&graphic);
  const auto* image = dynamic_cast<const Image*>(&graphic);
  return opacity > .12f && (!label || !label->Text().empty()) && (!image || !image->Sprite().empty());
}
// True for opaque pictures that fill the whole screen.
bool IsBackground(const Graphic& graphic, float opacity, const Box& visibleBox) {
  const auto* image = dynamic_cast<const Image*>(&graphic);
  const Vector2 uncoveredSize = Vector2(Screen::Width(), Screen::Height()) - visibleBox.Size();
  return image && opacity > .99f && uncoveredSize.x < 2 && uncoveredSize.y < 2 &&
      (image->Sprite() == "shape/plain" || image->Sprite().starts_with("backdrop/") || image->Sprite().starts_with("place/"));
}

Box ScreenBox(const RectTransform& rect) {
  const Affine toScreen = rect.ToScreen();
  Box box{toScreen(rect.Rect().min), toScreen(rect.Rect().min)};
  for (const Vector2& corner : {Vector2(0, 1), {1, 0}, {1, 1}})
    box = box.Union({toScreen(rect.Rect().At(corner)), toScreen(rect.Rect().At(corner))});
  return box;
}
// True if more than an edge is visible. Rotating elements can be narrow for a moment.
bool IsInView(const Box& box, const Box& visibleBox) {
  const Vector2 size = box.Size(), visibleSize = visibleBox.Size();
  return std::max(size.x, size.y) > 3 && visibleSize.x >= std::min(6.f, size.x / 2) && visibleSize.y >= std::min(6.f, size.y / 2);
}

// The topmost visible part of a rectangle.
struct VisiblePart {
  int layer = -1;  // number of full-screen backgrounds below it; -1: nothing is visible
  float opacity = 0;
};
// Adds the visible parts of a rectangle and its children to `snapshot`.
VisiblePart CollectVisible(RectTransform& rect, uint64_t parentKey, float alpha, Box clip) {
  const auto& parts = rect.parts;
  if (parts.canvas && !parts.canvas->IsEnabled()) return {};
  if (parts.group && parts.group->IsEnabled()) alpha *= parts.group->Alpha();
  if (alpha <= 0) return {};
  const Box box = ScreenBox(rect), visibleBox = box.Intersection(clip);
  const bool isInView = IsInView(box, visibleBox);
  VisiblePart topmost;
  if (Graphic* graphic = parts.graphic; graphic && graphic->IsEnabled() && !parts.mask && isInView) {
    const float opacity = alpha * graphic->Alpha() * graphic->Multiplier().a;
    if (IsBackground(*graphic, opacity, visibleBox)) {
      snapshot.clear();
      ++backgroundCount;
    }
    if (IsVisible(*graphic, opacity)) topmost = {backgroundCount, Distance(visibleBox.Size(), box.Size()) < 2 ? opacity : 0};
  }
  if (parts.mask && parts.mask->IsEnabled()) {
    if (!isInView) return {};
    clip = visibleBox;
  }
  for (auto& child : rect.object->Children()) {
    if (!child->IsSwitchedOn()) continue;
    auto* childRect = dynamic_cast<RectTransform*>(child->Transform().Get());
    if (!childRect) continue;
    const VisiblePart childPart = CollectVisible(*childRect, KeyOf(rect), alpha, clip);
    if (childPart.layer > topmost.layer) topmost = childPart;
    else if (childPart.layer == topmost.layer) topmost.opacity = std::max(topmost.opacity, childPart.opacity);
  }
  if (topmost.layer < backgroundCount) return topmost;
  VisibleElement& element = snapshot[KeyOf(rect)];
  element = {parentKey, box.Center(), box.Size(), "", false, topmost.opacity};
  if (auto* label = dynamic_cast<TextLabel*>(parts.graphic))
    std::ranges::copy_if(label->Text(), std::back_inserter(element.content), [](char c) { return c < '0' || c > '9'; });
  else if (auto* image = dynamic_cast<Image*>(parts.graphic)) element.content = image->Sprite();
  History& history = histories[KeyOf(rect)];
  if (history.path.empty()) history.path = rect.object->Path();
  history.isDrawn = parts.graphic;
  return topmost;
}

// ---- faults

void AddFault(uint64_t key, const std::string& kind, const std::string& details = "") { faults[{kind, key}] = details; }
std::string FormatFrames(int count) { return "for " + std::to_string(count) + (count == 1 ? " frame" : " frames"); }
// True for changes that lasted only a moment, unless the player's input caused them.
bool IsGlitch(int startFrame) { return frame - startFrame <= maxGlitch && lastInputFrame < startFrame; }

// True if the element only moves with its parent, such as a scrolling list.
bool MovesWithParent(const VisibleElement& element, const Snapshot& to, const Snapshot& from) {
  auto ancestor = to.find(element.parentKey);
  while (ancestor != to.end()) {
    if (const auto previous = from.find(ancestor->first); previous != from.end())
      return Distance(ancestor->second.centre, previous->second.centre) > 1;
    ancestor = to.find(ancestor->second.parentKey);
  }
  return false;
}

void OnAppeared(uint64_t key, const VisibleElement& element) {
  History& history = histories[key];
  if (IsGlitch(history.disappearedAt) && element.opacity > minOpacity && !MovesWithParent(element, snapshot, previousSnapshot))
    AddFault(key, "blinks", "gone " + FormatFrames(frame - history.disappearedAt));
  history.appearedAt = frame;
  history.initialState = element;
  history.leftAt = 0;
}

void OnDisappeared(uint64_t key, const VisibleElement& element) {
  History& history = histories[key];
  if (IsGlitch(history.appearedAt) && !hasNewBackground && element.opacity > minOpacity &&
      !MovesWithParent(element, previousSnapshot, earlierSnapshot))
    AddFault(key, "appears briefly", FormatFrames(frame - history.appearedAt));
  history.disappearedAt = frame;
}

void OnRemained(uint64_t key, VisibleElement& element, const VisibleElement& previous) {
  element.isAtRest = Distance(element.centre, previous.centre) < 2;
  const auto found = earlierSnapshot.find(key);
  if (found != earlierSnapshot.end() && lastInputFrame < frame - 1) {
    const VisibleElement& earlier = found->second;
    // The element was at rest, jumped away in the previous frame, and is almost back in this one.
    if (earlier.isAtRest && Distance(previous.centre, earlier.centre) > minJump &&
        Distance(element.centre, earlier.centre) < .3f * Distance(previous.centre, earlier.centre))
      AddFault(key, "jumps away and back", "by " + std::to_string(int(Distance(previous.centre, earlier.centre))) + " pixels");
    if (element.content == earlier.content && previous.content != earlier.content)
      AddFault(key, "changes briefly", "to \"" + previous.content + "\"");
  }
  History& history = histories[key];
  // An element that jumps or changes its height right after it appeared begins its entrance animation only now.
  if (!history.leftAt && frame - history.appearedAt <= maxGlitch && !element.Matches(history.initialState) &&
      (Distance(element.centre, previous.centre) > minJump || std::abs(element.size.y / previous.size.y - 1) > .35f))
    history.leftAt = frame;
  if (history.leftAt && frame - history.leftAt > maxGlitch && element.Matches(history.initialState) && element.Matches(previous)) {
    if (frame - history.leftAt < maxEntrance)
      AddFault(key, "is visible before it moves in", FormatFrames(history.leftAt - history.appearedAt));
    history.leftAt = 0;
  }
}

// If a whole panel has a fault, only the panel is reported, and each fault only once. Elements without own contents are ignored.
void LogFaults() {
  static std::set<std::string> reported;
  for (auto& [fault, details] : faults) {
    auto [kind, key] = fault;
    const auto parentOf = [&](uint64_t child) {
      return (snapshot.contains(child) ? snapshot : previousSnapshot).at(child).parentKey;
    };
    if (!histories[key].isDrawn) continue;
    while (faults.contains({kind, parentOf(key)})) key = parentOf(key);
    const std::string message = histories[key].path + " " + kind;
    if (reported.insert(message).second)
      LogWarning(message + (details.empty() ? "" : ", ") + details + " (frame " + std::to_string(frame) + ")");
  }
  faults.clear();
}

void ExamineFrame() {
  if (Clock::frame < frame) {  // the game was restarted
    previousSnapshot = earlierSnapshot = {};
    histories = {};
    lastInputFrame = 0;
  }
  frame = int(Clock::frame);
  if (Input::IsAnyPressed() || Input::IsMouseReleased()) lastInputFrame = frame;
  snapshot.clear();
  const int previousBackgroundCount = std::exchange(backgroundCount, 0);
  const std::vector<Canvas*> layers = Canvas::Layers();
  for (size_t i = layers.size(); i-- > 0;)
    if (layers[i]->IsRoot()) CollectVisible(layers[i]->rect, /*parentKey=*/0, /*alpha=*/1, {{0, 0}, layers[i]->Pixels()});
  hasNewBackground = backgroundCount > previousBackgroundCount;
  for (auto& [key, element] : snapshot)
    if (const auto previous = previousSnapshot.find(key); previous != previousSnapshot.end())
      OnRemained(key, element, previous->second);
    else OnAppeared(key, element);
  for (auto& [key, element] : previousSnapshot)
    if (!snapshot.contains(key)) OnDisappeared(key, element);
  LogFaults();
  earlierSnapshot = std::exchange(previousSnapshot, std::move(snapshot));
}

void (*draw)() = nullptr;
const Option unsteady(
    "unsteady", "", "reports elements that flicker, jump or appear in the wrong place first", [](const std::string&) {
      // From now on, each frame is examined before it is drawn.
      if (!draw)
        draw = std::exchange(stages[int(Stage::Drawing)], [] {
          ExamineFrame();
          draw();
        });
    });

}  // namespace
