// ./play --headless --screen Home --tap "…" --unsteady: finds glitches of the interface that only last a frame or two.
//
// Before each frame is drawn, FlickerDetector collects all visible elements and compares them with those of the last two frames. It
// logs what appeared, disappeared, moved or changed only for a moment.
#include <map>
#include <set>
#include <unordered_map>
#include "engine/core/Core.h"
#include "engine/core/Frame.h"
#include "engine/core/Option.h"
#include "engine/input/Input.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Graphics.h"
#include "engine/window/Screen.h"

using namespace engine;

namespace {

constexpr int maxGlitch = 3;       // frames; players can't read or understand what disappears so soon
constexpr int maxEntrance = 100;   // maximum duration of entrance animations, in frames
constexpr float minJump = 25;      // minimum distance of a jump, in pixels
constexpr float minOpacity = .5f;  // minimum opacity of reported elements; fading elements appear and disappear below this value

constexpr float minNoticeableOpacity = .12f;  // players don't notice fainter elements
constexpr float opaque = .99f;                // hides everything below; less than 1, for rounding errors
constexpr float tolerance = 2;                // pixels; smaller differences in position and size don't count

// ---- what is stored: a Snapshot for each of the last frames, and a History that remains

// A rectangle with visible contents, of its own or of its children.
struct VisibleElement {
  uint64_t parentKey = 0;
  Vector2 center{0};
  Vector2 size{0};
  std::string content;    // the element's text without digits, which may be counting, or the name of its picture
  bool isAtRest = false;  // the element was at the same position in the last frame
  float opacity = 0;      // opacity of the element's most visible part, without parts that are cut off
  // Returns whether both elements have the same content, position and size. The size may differ by 2 % of the width.
  bool Matches(const VisibleElement& other) const {
    return Distance(center, other.center) < tolerance && Distance(size, other.size) < tolerance + .02f * size.x &&
        content == other.content;
  }
};
using Snapshot = std::unordered_map<uint64_t, VisibleElement>;

// The history of a rectangle that was visible at least once.
struct History {
  std::string path;
  bool isDrawn = false;              // has contents of its own, not only children
  int appearedAt = -maxEntrance;     // frame
  int disappearedAt = -maxEntrance;  // frame
  VisibleElement initialState;       // the element's state when it last appeared
  int entranceStart = 0;             // frame in which the element jumped away to begin its entrance animation; 0: none
};

uint64_t KeyOf(const Object& object) { return uint64_t(object.Id().slot) << 32 | object.Id().generation; }

// ---- visible elements

// Returns true if the graphic has contents, and is opaque enough for players to notice.
bool IsVisible(const Graphic& graphic, float opacity) {
  if (const auto* label = dynamic_cast<const TextLabel*>(&graphic); label && label->Text().empty()) return false;
  if (const auto* image = dynamic_cast<const Image*>(&graphic); image && image->Sprite().empty()) return false;
  return opacity > minNoticeableOpacity;
}
// Returns true for opaque pictures that fill the whole screen.
bool IsBackground(const Graphic& graphic, float opacity, const Box& visibleBox) {
  const auto* image = dynamic_cast<const Image*>(&graphic);
  if (!image || opacity <= opaque) return false;
  const auto& picture = image->Sprite();
  const bool hasNoHoles = picture == "shape/plain" || picture.starts_with("backdrop/") || picture.starts_with("place/");
  const Vector2 uncoveredSize = Vector2(Screen::Width(), Screen::Height()) - visibleBox.Size();
  const bool fillsScreen = uncoveredSize.x < tolerance && uncoveredSize.y < tolerance;
  return hasNoHoles && fillsScreen;
}

Box ScreenBox(const RectTransform& rect) {
  const Affine toScreen = rect.ToScreen();
  const Vector2 origin = toScreen(rect.Rect().min);
  Box box{origin, origin};
  for (const Vector2& corner : {Vector2(0, 1), {1, 0}, {1, 1}}) {  // the rectangle may be rotated
    const Vector2 point = toScreen(rect.Rect().At(corner));
    box = box.Union({point, point});
  }
  return box;
}
// Returns true if more than a narrow edge of the box is visible. Of a box that is narrow itself, such as that of a rotating
// element, half has to be visible.
bool IsInView(const Box& box, const Box& visibleBox) {
  constexpr float minSize = 3, minVisibleSize = 6;  // pixels
  const Vector2 size = box.Size(), visibleSize = visibleBox.Size();
  return std::max(size.x, size.y) > minSize && visibleSize.x >= std::min(minVisibleSize, size.x / 2) &&
      visibleSize.y >= std::min(minVisibleSize, size.y / 2);
}

// The topmost visible part of a rectangle.
struct VisiblePart {
  int layer = -1;  // number of full-screen backgrounds below it; -1: nothing is visible
  float opacity = 0;
};

// Returns true if the element only moves with its parent, such as a scrolling list.
bool MovesWithParent(const VisibleElement& element, const Snapshot& to, const Snapshot& from) {
  auto ancestor = to.find(element.parentKey);
  while (ancestor != to.end()) {
    if (const auto previous = from.find(ancestor->first); previous != from.end())
      return Distance(ancestor->second.center, previous->second.center) > 1;
    ancestor = to.find(ancestor->second.parentKey);
  }
  return false;
}

std::string FormatFrames(int count) { return "for " + std::to_string(count) + (count == 1 ? " frame" : " frames"); }

// ---- the detector

class FlickerDetector {
 public:
  void ExamineFrame();

 private:
  void CollectAll();
  VisiblePart CollectVisible(RectTransform& rect, uint64_t parentKey, float alpha, Box clip);
  VisiblePart AddGraphic(const Graphic& graphic, float alpha, const Box& box, const Box& visibleBox);
  void AddElement(const RectTransform& rect, uint64_t parentKey, const Box& box, float opacity);

  // Returns true if a change that began in startFrame ends now, after at most maxGlitch frames, and no input has come since.
  bool IsGlitch(int startFrame) const { return frame - startFrame <= maxGlitch && lastInputFrame < startFrame; }
  void OnAppeared(uint64_t key, const VisibleElement& element);
  void OnDisappeared(uint64_t key, const VisibleElement& element);
  void FindBriefChange(uint64_t key, const VisibleElement& element, const VisibleElement& previous);
  void FollowEntrance(uint64_t key, const VisibleElement& element, const VisibleElement& previous);

  void AddFault(uint64_t key, const std::string& kind, const std::string& details) { faults[{kind, key}] = details; }
  uint64_t ParentOf(uint64_t key) const;
  void LogFaults();

  Snapshot snapshot;          // the elements that are visible in this frame
  Snapshot previousSnapshot;  // the elements that were visible in the last frame
  Snapshot earlierSnapshot;   // the elements that were visible in the frame before that
  std::unordered_map<uint64_t, History> histories;
  std::map<std::pair<std::string, uint64_t>, std::string> faults;  // details of this frame's faults, by kind and rectangle
  int frame = 0;
  int lastInputFrame = 0;
  int backgroundCount = 0;        // full-screen backgrounds in this frame, which hide everything below them
  bool hasNewBackground = false;  // a full-screen background has appeared in this frame
};

void FlickerDetector::ExamineFrame() {
  const bool wasRestarted = Clock::frame < frame;
  if (wasRestarted) *this = FlickerDetector();
  frame = int(Clock::frame);
  if (Input::IsAnyPressed() || Input::IsMouseReleased()) lastInputFrame = frame;

  const int previousBackgroundCount = backgroundCount;
  CollectAll();
  hasNewBackground = backgroundCount > previousBackgroundCount;

  for (auto& [key, element] : snapshot) {
    const auto previous = previousSnapshot.find(key);
    if (previous == previousSnapshot.end()) {
      OnAppeared(key, element);
      continue;
    }
    element.isAtRest = Distance(element.center, previous->second.center) < tolerance;
    FindBriefChange(key, element, previous->second);
    FollowEntrance(key, element, previous->second);
  }
  for (auto& [key, element] : previousSnapshot)
    if (!snapshot.contains(key)) OnDisappeared(key, element);
  LogFaults();
  earlierSnapshot = std::exchange(previousSnapshot, std::move(snapshot));
}

// ---- collecting. Elements are visited from bottom to top. A full-screen background hides everything before it, so it empties the
// snapshot and begins a new layer. Rectangles that have no visible part in the topmost layer aren't added.

void FlickerDetector::CollectAll() {
  snapshot.clear();
  backgroundCount = 0;
  const std::vector<Canvas*> layers = Canvas::Layers();
  for (size_t i = layers.size(); i-- > 0;)  // the lowest layer first
    if (layers[i]->IsRoot()) CollectVisible(layers[i]->rect, /*parentKey=*/0, /*alpha=*/1, {{0, 0}, layers[i]->Pixels()});
}

// Adds a rectangle and its children to the snapshot, as far as they are visible. Returns the topmost visible part.
VisiblePart FlickerDetector::CollectVisible(RectTransform& rect, uint64_t parentKey, float alpha, Box clip) {
  const auto& parts = rect.parts;
  if (parts.canvas && !parts.canvas->IsEnabled()) return {};
  if (parts.group && parts.group->IsEnabled()) alpha *= parts.group->Alpha();
  if (alpha <= 0) return {};
  const Box box = ScreenBox(rect), visibleBox = box.Intersection(clip);
  const bool isInView = IsInView(box, visibleBox);

  VisiblePart topmost;
  const bool isDrawn = parts.graphic && parts.graphic->IsEnabled() && !parts.mask;
  if (isDrawn && isInView) topmost = AddGraphic(*parts.graphic, alpha, box, visibleBox);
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
  const bool isCovered = topmost.layer < backgroundCount;
  if (!isCovered) AddElement(rect, parentKey, box, topmost.opacity);
  return topmost;
}

VisiblePart FlickerDetector::AddGraphic(const Graphic& graphic, float alpha, const Box& box, const Box& visibleBox) {
  const float opacity = alpha * graphic.Alpha() * graphic.Multiplier().a;
  if (IsBackground(graphic, opacity, visibleBox)) {
    snapshot.clear();  // the background covers all elements that were collected before
    ++backgroundCount;
  }
  if (!IsVisible(graphic, opacity)) return {};
  const bool isClipped = Distance(visibleBox.Size(), box.Size()) >= tolerance;
  return {backgroundCount, isClipped ? 0 : opacity};
}

// Returns a label's text without digits, or the name of an image's picture: see VisibleElement::content.
std::string ContentOf(Graphic* graphic) {
  std::string content;
  if (auto* label = dynamic_cast<TextLabel*>(graphic))
    std::ranges::copy_if(label->Text(), std::back_inserter(content), [](char c) { return c < '0' || c > '9'; });
  else if (auto* image = dynamic_cast<Image*>(graphic)) content = image->Sprite();
  return content;
}

void FlickerDetector::AddElement(const RectTransform& rect, uint64_t parentKey, const Box& box, float opacity) {
  snapshot[KeyOf(rect)] = {.parentKey = parentKey,
      .center = box.Center(),
      .size = box.Size(),
      .content = ContentOf(rect.parts.graphic),
      .opacity = opacity};
  History& history = histories[KeyOf(rect)];
  if (history.path.empty()) history.path = rect.object->Path();
  history.isDrawn = rect.parts.graphic;
}

// ---- faults

void FlickerDetector::OnAppeared(uint64_t key, const VisibleElement& element) {
  History& history = histories[key];
  if (IsGlitch(history.disappearedAt) && element.opacity > minOpacity && !MovesWithParent(element, snapshot, previousSnapshot))
    AddFault(key, "blinks", "gone " + FormatFrames(frame - history.disappearedAt));
  history.appearedAt = frame;
  history.initialState = element;
  history.entranceStart = 0;
}

void FlickerDetector::OnDisappeared(uint64_t key, const VisibleElement& element) {
  History& history = histories[key];
  if (IsGlitch(history.appearedAt) && !hasNewBackground && element.opacity > minOpacity &&
      !MovesWithParent(element, previousSnapshot, earlierSnapshot))
    AddFault(key, "appears briefly", FormatFrames(frame - history.appearedAt));
  history.disappearedAt = frame;
}

// Finds elements that were different in the last frame only.
void FlickerDetector::FindBriefChange(uint64_t key, const VisibleElement& element, const VisibleElement& previous) {
  const auto found = earlierSnapshot.find(key);
  if (found == earlierSnapshot.end() || lastInputFrame >= frame - 1) return;
  const VisibleElement& earlier = found->second;
  const float jump = Distance(previous.center, earlier.center);
  const bool isAlmostBack = Distance(element.center, earlier.center) < .3f * jump;
  if (earlier.isAtRest && jump > minJump && isAlmostBack)
    AddFault(key, "jumps away and back", "by " + std::to_string(int(jump)) + " pixels");
  if (element.content == earlier.content && previous.content != earlier.content)
    AddFault(key, "changes briefly", "to \"" + previous.content + "\"");
}

// Finds elements that are visible at their final position before their entrance animation. For example, a panel appears there in
// frame 10, jumps out of the screen in frame 11, where its animation starts, and is back in frame 40.
void FlickerDetector::FollowEntrance(uint64_t key, const VisibleElement& element, const VisibleElement& previous) {
  History& history = histories[key];
  const bool isAtInitialState = element.Matches(history.initialState);
  if (!history.entranceStart) {
    const bool hasJustAppeared = frame - history.appearedAt <= maxGlitch;
    const bool hasJumped = Distance(element.center, previous.center) > minJump;
    const bool hasNewHeight = std::abs(element.size.y / previous.size.y - 1) > .35f;  // the element unfolds or folds up
    if (hasJustAppeared && !isAtInitialState && (hasJumped || hasNewHeight)) history.entranceStart = frame;
    return;
  }
  const bool hasReturned = frame - history.entranceStart > maxGlitch && isAtInitialState && element.Matches(previous);
  if (!hasReturned) return;
  if (frame - history.entranceStart < maxEntrance)
    AddFault(key, "is visible before it moves in", FormatFrames(history.entranceStart - history.appearedAt));
  history.entranceStart = 0;
}

uint64_t FlickerDetector::ParentOf(uint64_t key) const {
  const Snapshot& latest = snapshot.contains(key) ? snapshot : previousSnapshot;  // the element may just have disappeared
  return latest.at(key).parentKey;
}

// Logs each fault once. If a whole panel has the fault, only the panel is reported. Elements without contents of their own are
// ignored.
void FlickerDetector::LogFaults() {
  static std::set<std::string> reported;
  for (auto& [fault, details] : faults) {
    auto [kind, key] = fault;
    if (!histories[key].isDrawn) continue;
    while (faults.contains({kind, ParentOf(key)})) key = ParentOf(key);
    const std::string message = histories[key].path + " " + kind;
    if (reported.insert(message).second) LogWarning(message + ", " + details + " (frame " + std::to_string(frame) + ")");
  }
  faults.clear();
}

// ---- the option

FlickerDetector detector;
void (*drawFrame)() = nullptr;  // the engine's function that draws a frame; called after each examination

const Option unsteady(
    "unsteady", "", "reports elements that flicker, jump or appear in the wrong place first", [](const std::string&) {
      if (drawFrame) return;  // the option was given twice
      drawFrame = std::exchange(stages[int(Stage::Drawing)], [] {
        detector.ExamineFrame();
        drawFrame();
      });
    });

}  // namespace
