#pragma once
#include <cstring>
#include <iterator>
#include <optional>
#include <sstream>
#include "engine/core/Assets.h"
#include "engine/interface/ParticleImage.h"
#include "engine/storage/Files.h"
#include "game/data/sheets/audio/sounds.h"
#include "tests/World.h"

// Records how gauges move, as text that a person can read: grouped by act, with a line for each part that changes.
//   BoostBar/Glow     .998765432   wide 18 52 100
// Each character stands for a tenth of a second: the part's own opacity from 1 to 9, a dot while it is inactive or transparent, a *
// while particles are visible. Then follows what else changes, from the state before, tenth by tenth as long as it does: width and
// height in percent of their final values, scale, distance to the final position in units, angle, fill, texts, pictures and
// colours. Unchanged values are omitted.
class MotionRecorder {
 public:
  // shaken: the object that shakes with everything on it.
  MotionRecorder(std::vector<engine::Ref<engine::SceneObject>> watched, engine::Ref<engine::SceneObject> shaken)
      : watched(std::move(watched)), shaken(shaken) {}

  bool tellsPlaces = false;  // writes the positions of all new parts, not only of copies
  // Looks for the first time one frame after `happens`, since some changes take less than a tenth of a second.
  void Act(const std::string& title, int tenths, const std::function<void()>& happens, const std::function<void(float)>& run) {
    parts.clear();
    shakes.clear();
    const std::set<std::string> before = Sounds();
    std::set<std::string> heard;
    happens();
    for (int i = 0; i < tenths; ++i) {
      run(i ? .1f : 1 / 60.f);
      for (const std::string& sound : Sounds())
        if (!before.contains(sound)) heard.insert(sound);
      const engine::Vector2 place = engine::RectOf(*shaken).AnchoredPosition();
      shakes += engine::Magnitude(place) > .3f ? 'x' : '.';
      for (auto& gauge : watched) Look(*gauge, size_t(i));
    }
    score += title + "\n";
    lastParent.clear();
    if (shakes.find('x') != shakes.npos) Write("", "the screen shakes", shakes);
    for (auto& [object, looks] : parts)
      if (object) Write(*object, looks, size_t(tenths));  // destroyed parts are covered by the line of their parent
    for (auto& sound : heard) Write("", "heard", sound);
  }

  // Compares the record with the one in tests/ui/motion/. With VEXA_ROAD_PLACES=keep, the new one is stored instead.
  void Compare(const std::string& name) const {
    const std::string assets = engine::AssetPath("fonts.txt");
    const std::string file = assets.substr(0, assets.rfind("assets/")) + "tests/ui/motion/" + name + ".txt";
    if (getenv("VEXA_ROAD_PLACES")) return engine::Files::WriteAllText(file, score);
    const std::vector<std::string> now = Lines(score), kept = Lines(engine::Files::ReadAllText(file));
    std::string act;
    for (size_t i = 0, j = 0; i < now.size() || j < kept.size(); ++i, ++j) {
      while (j < kept.size() && IsSlight(kept[j]) && (i == now.size() || !IsSame(now[i], kept[j]))) ++j;
      while (i < now.size() && IsSlight(now[i]) && (j == kept.size() || !IsSame(now[i], kept[j]))) ++i;
      const std::string line = i < now.size() ? now[i] : "", before = j < kept.size() ? kept[j] : "";
      if (!before.empty() && !before.starts_with("  ")) act = before;
      EXPECT_TRUE(IsSame(line, before)) << name << ", " << act << "\n  now  " << line << "\n  kept " << before;
      if (line.substr(0, nameWidth) != before.substr(0, nameWidth)) return;  // the following lines differ as well
    }
  }

 private:
  struct State {
    char light = 0;  // as written in the record; 0 while the parent is invisible
    engine::Vector2 place, size, scale;
    float angle = 0, fill = 1;  // degrees; share
    std::string says, colour;
  };
  using Looks = std::vector<State>;
  struct Before {  // at the end of the last act
    engine::Ref<engine::SceneObject> object;
    std::string how;  // "" if it was invisible
    State state;
  };
  static constexpr size_t nameWidth = 32;  // characters, before the digits

  // ---- looking

  void Look(engine::SceneObject& object, size_t tenth) {
    using namespace engine;
    auto* const rect = dynamic_cast<RectTransform*>(object.Transform().Get());
    if (!rect) return;
    auto found = std::ranges::find(parts, &object, [](auto& part) { return part.first.Get(); });
    if (found == parts.end()) {
      if (!object.IsSwitchedOn() && Told(object).how.empty()) return;
      parts.push_back({&object, {}});
      found = parts.end() - 1;
    }
    found->second.resize(tenth + 1);
    State now = StateOf(*rect);
    const bool isSeen = now.light != '.';
    found->second.back() = std::move(now);
    if (isSeen)
      for (auto& child : object.Children()) Look(*child, tenth);
  }

  static State StateOf(engine::RectTransform& rect) {
    using namespace engine;
    State now;
    float alpha = rect.parts.group && rect.parts.group->IsEnabled() ? rect.parts.group->Alpha() : 1;
    now.place = Vector2(rect.LocalPosition()) + rect.Rect().Center();
    now.size = rect.Size();
    now.scale = Vector2(rect.LocalScale()) * 100.f;
    now.angle = rect.Angle();
    bool isParticles = false;
    if (Graphic* const graphic = rect.parts.graphic; graphic && graphic->IsEnabled()) {
      const Colour colour = graphic->Color() * graphic->Multiplier();
      alpha *= colour.a;
      now.colour = Hex(colour);
      if (auto* particles = dynamic_cast<ParticleImage*>(graphic)) {
        isParticles = true;
        alpha *= particles->System() && particles->System()->Count() ? 1 : 0;
      } else if (auto* label = dynamic_cast<TextLabel*>(graphic)) {
        now.says = label->Text().empty() ? "" : '"' + label->Text() + '"';
        std::ranges::replace(now.says, '\n', '/');
        now.size = Vector2(label->FontSize());
      } else if (auto* image = dynamic_cast<Image*>(graphic)) {
        now.says = image->Sprite().starts_with("shape/") ? "" : image->Sprite();
        now.fill = image->FillAmount();
      } else if (const auto texture = graphic->OwnTexture()) now.says = texture->name;
    }
    const int light = int(std::lround(alpha * 9));
    now.light = !rect.object->IsSwitchedOn() || light <= 0 ? '.' : isParticles ? '*' : char('0' + std::min(light, 9));
    return now;
  }

  static std::string Hex(engine::Colour colour) {
    char text[8];
    const auto digit = [](float light) { return unsigned(std::clamp(int(std::lround(light * 15)), 0, 15)); };
    std::snprintf(text, sizeof text, "#%X%X%X", digit(colour.r), digit(colour.g), digit(colour.b));
    return text;
  }

  static std::set<std::string> Sounds() {  // interface sounds that are playing
    std::set<std::string> all;
    for (const auto sound : Data_Audio::sounds())
      if (sound->id.starts_with("UI") && sound->IsPlaying()) all.insert(sound->id);
    return all;
  }

  // ---- writing

  Before& Told(engine::SceneObject& object) {
    for (Before& one : told)
      if (one.object == &object) return one;
    return told.emplace_back(&object);
  }

  // Lists a number for each tenth of a second while it changes by more than minChange; "" without a change.
  template <class F> static std::string Series(const Looks& all, const char* what, float minChange, F number) {
    std::vector<int> values;
    std::optional<float> last;
    for (const State& look : all) {
      if (!look.light) continue;
      const float now = number(look);
      if (!last || std::abs(now - *last) > minChange) last = now;
      values.push_back(int(std::lround(*last)));
    }
    while (values.size() > 1 && values.back() == values[values.size() - 2]) values.pop_back();
    if (values.size() < 2) return "";
    std::string text = std::string(" ") + what;
    for (const int value : values) text += " " + std::to_string(value);
    return text;
  }
  template <class F> static std::string Words(const Looks& all, F word) {
    std::vector<std::string> words;
    for (const State& look : all)
      if (look.light && look.light != '.' && !word(look).empty() && (words.empty() || words.back() != word(look)))
        words.push_back(word(look));
    constexpr size_t maxWords = 6;  // with more words, the text is counting
    std::string text;
    for (auto& one : words)
      if (words.size() <= maxWords || &one == &words.front()) text += " " + one;
    if (words.size() <= maxWords) return text;
    return text + " ..." + (word(all[all.size() - 2]) == word(all.back()) ? " " + words.back() : "");
  }

  static bool Trembles(const Looks& all) {  // moves back and forth by a few units
    int turns = 0;
    for (size_t i = 2; i < all.size(); ++i) {
      const float before = all[i - 1].place.y - all[i - 2].place.y, now = all[i].place.y - all[i - 1].place.y;
      turns += std::abs(now) > .1f && std::abs(now) < 3 && before * now < 0;
    }
    return turns >= 2;
  }

  // Neighbouring parts that do the same share a line, which names the first and the last one.
  void Write(const std::string& parent, const std::string& name, const std::string& what) {
    const bool isSame = !parent.empty() && parent == lastParent && what == lastWhat;
    if (isSame) score.resize(lastLine);
    else lastName = name;
    lastLine = score.size();
    lastParent = parent;
    lastWhat = what;
    std::string line = "  " + parent + (parent.empty() ? "" : "/") + lastName + (isSame ? " to " + name : "");
    line.resize(std::max(line.size() + 1, nameWidth), ' ');
    line += what;
    score += line.substr(0, line.find_last_not_of(' ') + 1) + "\n";
  }
  void Write(engine::SceneObject& object, Looks& all, size_t tenths) {
    Before& before = Told(object);
    all.resize(tenths);
    std::string light, lights;  // lights: only while the parent was visible
    State end = all.back();
    for (State& look : all) {
      light += look.light ? look.light : ' ';
      if (!look.light) continue;
      lights += look.light;
      end = look;
    }
    if (before.state.light && before.state.light != '.') all.insert(all.begin(), before.state);
    const float far = shakes.find('x') == shakes.npos ? 3 : 12;  // units; parts above cars don't shake with the HUD
    const auto percent = [](float now, float end) { return 100 * now / (std::abs(end) < 1 ? 100 : end); };
    std::string moves = Series(all, "wide", 1.5f, [&](const State& s) { return percent(s.size.x, end.size.x); }) +
        Series(all, "high", 1.5f, [&](const State& s) { return percent(s.size.y, end.size.y); }) +
        Series(all, "scaled", 1.5f, [](const State& s) { return s.scale.x; }) +
        Series(all, "upright", 1.5f, [](const State& s) { return 100 * s.scale.y / std::max(s.scale.x, 1.f); }) +
        Series(all, "x", far, [&](const State& s) { return s.place.x - end.place.x; }) +
        Series(all, "y", far, [&](const State& s) { return s.place.y - end.place.y; }) +
        Series(all, "turned", 2, [](const State& s) { return s.angle; }) +
        Series(all, "full", 1.5f, [](const State& s) { return s.fill * 100; });
    if (far < 12 && Trembles(all)) moves += " trembles";
    const bool isCopy = object.name.ends_with("(Clone)");  // positioned by code
    if (before.how.empty()) {
      const auto add = [&](const char* what, float number) { moves += what + std::to_string(int(std::lround(number))); };
      if (isCopy || tellsPlaces) add(" at ", end.place.x), add(" ", end.place.y);
      if (end.fill < .99f && moves.find("full") == moves.npos) add(" full ", end.fill * 100);
      if (std::abs(end.angle) > 1 && moves.find("turned") == moves.npos) add(" turned ", end.angle);
    }
    if (before.state.light && before.state.light != '.') all.erase(all.begin());
    const std::string words = Words(all, [](const State& s) { return s.says; }) +
        Words(all, [](const State& s) { return s.colour == "#FFF" ? "" : s.colour; });
    const std::string now = end.light == '.' ? "" : end.light + words;
    const bool isSteady = lights.find_first_not_of(lights[0]) == lights.npos && moves.empty();
    const bool isPlain = end.colour.empty();  // only written when it moves or disappears
    const bool isTold = isSteady && (before.how == now || (isPlain && !isCopy && !tellsPlaces && !now.empty()));
    before.how = now;
    before.state = end;
    if (isTold) return;
    const bool isGauge = std::ranges::count(watched, &object, [](auto& one) { return one.Get(); });
    const auto plain = [](const std::string& name) { return name.substr(0, name.find("(Clone)")); };
    Write(isGauge ? "" : plain(object.Parent()->name), plain(object.name), light + "  " + moves + words);
  }

  // ---- comparison, with tolerance for rounding differences between computers

  // True if the line only describes a movement just above the threshold, which may be missing on other computers.
  static bool IsSlight(const std::string& line) {
    constexpr double maxDistance = 4;  // units
    const std::vector<std::string> words = Split(line.substr(std::min(line.size(), nameWidth)));
    if (words.size() < 2 || words[0].find_first_not_of(words[0][0]) != line.npos) return false;
    return std::ranges::all_of(words.begin() + 1, words.end(), [](const std::string& word) {
      const std::optional<double> number = Number(word);
      return number ? std::abs(*number) <= maxDistance : word == "x" || word == "y";
    });
  }
  static bool IsSame(const std::string& now, const std::string& kept) {
    if (now == kept) return true;
    const std::vector<std::string> one = Split(now), other = Split(kept);
    bool isLightDue = true;  // the opacity digits come before all numbers
    double last = 0;
    for (size_t i = 0, j = 0; i < one.size() || j < other.size();) {
      const std::string a = i < one.size() ? one[i] : "", b = j < other.size() ? other[j] : "";
      const std::optional<double> x = Number(a), y = Number(b);
      if (isLightDue && IsLight(a) && IsLight(b)) {
        isLightDue = false;
        if (!IsNear(a, b)) return false;
      } else if (x && y) {
        if (!IsNear(*x, *y)) return false;
        last = *y;
      } else if (x || y) {  // one of the two ends its movement a tenth earlier
        if (!IsNear(x ? *x : *y, last)) return false;
        ++(x ? i : j);
        continue;
      } else if (a != b) return false;
      ++i, ++j;
    }
    return true;
  }
  static std::vector<std::string> Lines(const std::string& text) {
    std::istringstream in(text);
    std::vector<std::string> lines;
    for (std::string line; std::getline(in, line);) lines.push_back(line);
    return lines;
  }
  static std::vector<std::string> Split(const std::string& line) {
    std::istringstream in(line);
    return {std::istream_iterator<std::string>(in), {}};
  }
  static std::optional<double> Number(const std::string& word) {
    char* end = nullptr;
    const double number = std::strtod(word.c_str(), &end);
    return word.empty() || *end ? std::nullopt : std::optional(number);
  }
  static bool IsNear(double x, double y) { return std::abs(x - y) <= 3 + std::abs(y) / 20; }
  static bool IsLight(const std::string& word) { return word.size() > 2 && word.find_first_not_of(".*x0123456789") == word.npos; }
  static bool IsNear(const std::string& now, const std::string& kept) {
    if (now.size() != kept.size()) return false;
    int longer = 0;  // shakes and particles may last a little longer
    for (size_t i = 0; i < now.size(); ++i) {
      const auto light = [](char c) { return c == '.' ? 0 : c - '0'; };
      if (strchr("*x", now[i]) || strchr("*x", kept[i])) longer += now[i] != kept[i];
      else if (std::abs(light(now[i]) - light(kept[i])) > 1) return false;
    }
    return longer < 3 && (now.find('*') == now.npos) == (kept.find('*') == kept.npos);
  }

  std::vector<engine::Ref<engine::SceneObject>> watched;
  engine::Ref<engine::SceneObject> shaken;
  std::vector<std::pair<engine::Ref<engine::SceneObject>, Looks>> parts;  // of the current act, in order of appearance
  std::vector<Before> told;
  std::string shakes, score;
  std::string lastParent, lastName, lastWhat;
  size_t lastLine = 0;  // offset of the last line in the record
};
