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
struct Sight {
  uint64_t above = 0;  // key of its parent
  Vector2 at{0}, size{0};
  std::string says;    // its text without digits, which may be counting, or the name of its picture
  bool rests = false;  // it was at the same position in the last frame
  float strength = 0;  // opacity of its most visible part that isn't clipped
  bool IsAt(const Sight& other) const {
    return Distance(at, other.at) < 2 && Distance(size, other.size) < 2 + .02f * size.x && says == other.says;
  }
};
using Picture = std::unordered_map<uint64_t, Sight>;

// The history of a rectangle that was visible at least once.
struct Visit {
  std::string path;
  bool isDrawn = false;                          // has contents of its own, not only children
  int came = -maxEntrance, went = -maxEntrance;  // frames in which it last appeared and disappeared
  Sight first;                                   // as it appeared
  int moved = 0;                                 // frame in which it moved away to start its entrance animation; 0 if it didn't
};

Picture now, last, beforeLast;
std::unordered_map<uint64_t, Visit> visits;
std::map<std::pair<std::string, uint64_t>, std::string> faults;  // of this frame, by kind and rectangle
int frame = 0;
int pressed = 0;         // last frame with input by the player
int covers = 0;          // number of full-screen backgrounds in this frame, which hide everything below them
bool isCovered = false;  // true if a new background appeared in this frame

uint64_t KeyOf(const Object& object) { return uint64_t(object.Id().slot) << 32 | object.Id().generation; }

// ---- visible elements

bool IsSeen(const Graphic& graphic, float alpha) {
  const auto* label = dynamic_cast<const TextLabel*>(&graphic);
  const auto* image = dynamic_cast<const Image*>(&graphic);
  return alpha > .12f && (!label || !label->Text().empty()) && (!image || !image->Sprite().empty());
}
// True for opaque pictures that fill the whole screen.
bool Covers(const Graphic& graphic, float alpha, const Box& shown) {
  const auto* image = dynamic_cast<const Image*>(&graphic);
  const Vector2 room = Vector2(Screen::Width(), Screen::Height()) - shown.Size();
  return image && alpha > .99f && room.x < 2 && room.y < 2 &&
      (image->Sprite() == "shape/plain" || image->Sprite().starts_with("backdrop/") || image->Sprite().starts_with("place/"));
}

Box OnScreen(const RectTransform& rect) {
  const Affine to = rect.ToScreen();
  Box box{to(rect.Rect().min), to(rect.Rect().min)};
  for (const Vector2& corner : {Vector2(0, 1), {1, 0}, {1, 1}})
    box = box.Union({to(rect.Rect().At(corner)), to(rect.Rect().At(corner))});
  return box;
}
// True if more than an edge is visible. Rotating elements can be narrow for a moment.
bool IsInside(const Box& box, const Box& shown) {
  const Vector2 size = box.Size(), left = shown.Size();
  return std::max(size.x, size.y) > 3 && left.x >= std::min(6.f, size.x / 2) && left.y >= std::min(6.f, size.y / 2);
}

// The topmost visible part of a rectangle: the number of full-screen backgrounds below it, and its opacity.
struct Seen {
  int above = -1;  // -1: nothing is visible
  float strength = 0;
};
// Adds the visible parts of a rectangle and its children to `now`.
Seen Collect(RectTransform& rect, uint64_t above, float alpha, Box clip) {
  const auto& parts = rect.parts;
  if (parts.canvas && !parts.canvas->IsEnabled()) return {};
  if (parts.group && parts.group->IsEnabled()) alpha *= parts.group->Alpha();
  if (alpha <= 0) return {};
  const Box box = OnScreen(rect), shown = box.Intersection(clip);
  const bool isInside = IsInside(box, shown);
  Seen seen;
  if (Graphic* graphic = parts.graphic; graphic && graphic->IsEnabled() && !parts.mask && isInside) {
    const float strength = alpha * graphic->Alpha() * graphic->Multiplier().a;
    if (Covers(*graphic, strength, shown)) {
      now.clear();
      ++covers;
    }
    if (IsSeen(*graphic, strength)) seen = {covers, Distance(shown.Size(), box.Size()) < 2 ? strength : 0};
  }
  if (parts.mask && parts.mask->IsEnabled()) {
    if (!isInside) return {};
    clip = shown;
  }
  for (auto& child : rect.object->Children())
    if (auto* next = child->IsSwitchedOn() ? dynamic_cast<RectTransform*>(child->Transform().Get()) : nullptr) {
      const Seen there = Collect(*next, KeyOf(rect), alpha, clip);
      if (there.above > seen.above) seen = there;
      else if (there.above == seen.above) seen.strength = std::max(seen.strength, there.strength);
    }
  if (seen.above < covers) return seen;
  Sight& sight = now[KeyOf(rect)] = {above, box.Center(), box.Size(), "", false, seen.strength};
  if (auto* label = dynamic_cast<TextLabel*>(parts.graphic))
    std::ranges::copy_if(label->Text(), std::back_inserter(sight.says), [](char c) { return c < '0' || c > '9'; });
  else if (auto* image = dynamic_cast<Image*>(parts.graphic)) sight.says = image->Sprite();
  Visit& visit = visits[KeyOf(rect)];
  if (visit.path.empty()) visit.path = rect.object->Path();
  visit.isDrawn = parts.graphic;
  return seen;
}

// ---- faults

void AddFault(uint64_t key, const std::string& kind, const std::string& more = "") { faults[{kind, key}] = more; }
std::string Frames(int count) { return "for " + std::to_string(count) + (count == 1 ? " frame" : " frames"); }
// True for changes that lasted only a moment, unless the player's input caused them.
bool IsMoment(int since) { return frame - since <= maxGlitch && pressed < since; }

// True if the element only moves with its parent, such as a scrolling list.
bool MovesWithParent(const Sight& sight, const Picture& to, const Picture& from) {
  for (auto on = to.find(sight.above); on != to.end(); on = to.find(on->second.above))
    if (const auto before = from.find(on->first); before != from.end()) return Distance(on->second.at, before->second.at) > 1;
  return false;
}

void OnAppeared(uint64_t key, const Sight& sight) {
  Visit& visit = visits[key];
  if (IsMoment(visit.went) && sight.strength > minOpacity && !MovesWithParent(sight, now, last))
    AddFault(key, "blinks", "gone " + Frames(frame - visit.went));
  visit.came = frame;
  visit.first = sight;
  visit.moved = 0;
}

void OnDisappeared(uint64_t key, const Sight& sight) {
  Visit& visit = visits[key];
  if (IsMoment(visit.came) && !isCovered && sight.strength > minOpacity && !MovesWithParent(sight, last, beforeLast))
    AddFault(key, "flashes up", Frames(frame - visit.came));
  visit.went = frame;
}

void OnRemained(uint64_t key, Sight& sight, const Sight& before) {
  sight.rests = Distance(sight.at, before.at) < 2;
  const auto earlier = beforeLast.find(key);
  if (earlier != beforeLast.end() && pressed < frame - 1) {
    const Sight& old = earlier->second;
    if (old.rests && Distance(before.at, old.at) > minJump && Distance(sight.at, old.at) < .3f * Distance(before.at, old.at))
      AddFault(key, "jumps there and back", "by " + std::to_string(int(Distance(before.at, old.at))) + " pixels");
    if (sight.says == old.says && before.says != old.says) AddFault(key, "changes for a moment", "to \"" + before.says + "\"");
  }
  Visit& visit = visits[key];
  if (!visit.moved && frame - visit.came <= maxGlitch && !sight.IsAt(visit.first) &&
      (Distance(sight.at, before.at) > minJump || std::abs(sight.size.y / before.size.y - 1) > .35f))
    visit.moved = frame;
  if (visit.moved && frame - visit.moved > maxGlitch && sight.IsAt(visit.first) && sight.IsAt(before)) {
    if (frame - visit.moved < maxEntrance) AddFault(key, "stands there before it comes in", Frames(visit.moved - visit.came));
    visit.moved = 0;
  }
}

// If a whole panel has a fault, only the panel is reported, and each fault only once. Elements without own contents are ignored.
void LogFaults() {
  static std::set<std::string> told;
  for (auto& [fault, more] : faults) {
    auto [kind, key] = fault;
    const auto above = [&](uint64_t of) { return (now.contains(of) ? now : last).at(of).above; };
    if (!visits[key].isDrawn) continue;
    while (faults.contains({kind, above(key)})) key = above(key);
    const std::string line = visits[key].path + " " + kind;
    if (told.insert(line).second) LogWarning(line + (more.empty() ? "" : ", ") + more + " (frame " + std::to_string(frame) + ")");
  }
  faults.clear();
}

void Look() {
  if (Clock::frame < frame) {  // the game was restarted
    last = beforeLast = {};
    visits = {};
    pressed = 0;
  }
  frame = int(Clock::frame);
  if (Input::IsAnyPressed() || Input::IsMouseReleased()) pressed = frame;
  now.clear();
  const int coversBefore = std::exchange(covers, 0);
  const std::vector<Canvas*> layers = Canvas::Layers();
  for (size_t i = layers.size(); i-- > 0;)
    if (layers[i]->IsRoot()) Collect(layers[i]->rect, 0, 1, {{0, 0}, layers[i]->Pixels()});
  isCovered = covers > coversBefore;
  for (auto& [key, sight] : now)
    if (const auto before = last.find(key); before != last.end()) OnRemained(key, sight, before->second);
    else OnAppeared(key, sight);
  for (auto& [key, sight] : last)
    if (!now.contains(key)) OnDisappeared(key, sight);
  LogFaults();
  beforeLast = std::exchange(last, std::move(now));
}

void (*draw)() = nullptr;
const Option unsteady(
    "unsteady", "", "reports elements that flicker, jump or appear in the wrong place first", [](const std::string&) {
      // From now on, each frame is examined before it is drawn.
      if (!draw)
        draw = std::exchange(stages[int(Stage::Drawing)], [] {
          Look();
          draw();
        });
    });

}  // namespace
