#include "tools/replays/ReplayCsvExport.h"
#include <filesystem>
#include <fstream>
#include "engine/core/Log.h"
#include "game/race/replays/Replay.h"

using engine::Vector3;

namespace KovraEngine::Replays {

static constexpr std::pair<const char*, int> flagNames[] = {
    {"Crashed", ReplayKeyframe::Crashed}, {"Boosting", ReplayKeyframe::Boosting}, {"Grounded", ReplayKeyframe::Grounded}};

namespace {
struct Row {
  const std::string& delimiter;
  std::string text;

  void Add(std::string_view field) { text += (text.empty() ? "" : delimiter) + std::string(field); }
  void Add(float number) {
    char digits[32];
    std::snprintf(digits, sizeof digits, "%.7G", number == 0 ? 0. : double(number));  // avoids -0
    Add(std::string_view(digits));
  }
  void Add(Vector3 v) {
    Add(v.x);
    Add(v.y);
    Add(v.z);
  }
  void AddNames(const std::string& name) {
    for (const char* axis : {".x", ".y", ".z"}) Add(name + axis);
  }
};
}  // namespace

static std::string HeaderRow(int options, const std::string& delimiter) {
  Row row{delimiter, ""};
  if (options & ReplayCsvExport::Timestamp) row.Add("Timestamp");
  if (options & ReplayCsvExport::Position) row.AddNames("Position");
  if (options & ReplayCsvExport::Rotation) row.AddNames("Rotation");
  if (options & ReplayCsvExport::DeltaTime) row.Add("DeltaTime");
  if (options & ReplayCsvExport::DeltaPosition) row.AddNames("DeltaPosition");
  if (options & ReplayCsvExport::DeltaRotation) row.AddNames("DeltaRotation");
  if (options & ReplayCsvExport::Flags)
    for (auto& [name, flag] : flagNames) row.Add(name);
  return row.text + "\n";
}

static std::string KeyframeRow(
    const ReplayKeyframe& previous, const ReplayKeyframe& keyframe, int options, const std::string& delimiter) {
  Row row{delimiter, ""};
  if (options & ReplayCsvExport::Timestamp) row.Add(keyframe.Timestamp);
  if (options & ReplayCsvExport::Position) row.Add(keyframe.Position);
  if (options & ReplayCsvExport::Rotation) row.Add(engine::ToEuler(keyframe.Rotation));
  if (options & ReplayCsvExport::DeltaTime) row.Add(keyframe.Timestamp - previous.Timestamp);
  if (options & ReplayCsvExport::DeltaPosition) row.Add(keyframe.Position - previous.Position);
  if (options & ReplayCsvExport::DeltaRotation)
    row.Add(&keyframe == &previous ? Vector3(0) : engine::ToEuler(glm::inverse(previous.Rotation) * keyframe.Rotation));
  if (options & ReplayCsvExport::Flags)
    for (auto& [name, flag] : flagNames) row.Add(keyframe.Flags & flag ? "TRUE" : "FALSE");
  return row.text + "\n";
}

std::string ReplayCsvExport::KeyframesToCsv(const Replay& replay, int options, const std::string& delimiter) {
  std::string text = options & Headers ? HeaderRow(options, delimiter) : "";
  for (size_t i = 0; i < replay.Keyframes.size(); ++i)
    text += KeyframeRow(replay.Keyframes[i ? i - 1 : 0], replay.Keyframes[i], options, delimiter);
  return text;
}

std::string ReplayCsvExport::KeyframesToCsv(
    const Replay& replay, int options, const std::string& folder, const std::string& filename, const std::string& delimiter) {
  try {
    const std::filesystem::path name = filename;
    std::filesystem::path path = folder / name;
    for (int i = 1; std::filesystem::exists(path); ++i)
      path = folder / std::filesystem::path(name.stem().string() + std::to_string(i) + name.extension().string());
    std::ofstream file(path, std::ios::binary);
    file << KeyframesToCsv(replay, options, delimiter);
    file.close();
    if (!file) throw std::runtime_error("can't write " + path.string());
    return path.string();
  } catch (const std::exception& fault) {
    engine::LogError(std::string("The replay was not exported: ") + fault.what());
    return "";
  }
}

}  // namespace KovraEngine::Replays
