/*
 * Turns a replay's keyframes into delimited text, and can write that text to a file under a name
 * that is still free. ForEachColumn alone decides which columns there are and in what order; the
 * title row and the value rows both go through it with the same options, so they line up. The type
 * of each value then selects the matching overload in Line.
 */
#include "tools/replays/ReplayCsvExport.h"
#include <filesystem>
#include <fstream>
#include "engine/core/Log.h"
#include "game/race/replays/Replay.h"

using engine::Vector3;

namespace KovraEngine::Replays {

// Calls add(name, value) for each selected column, in order. Values are numbers, vectors or flags. previous: the keyframe of the
// previous row; for the first row, the same keyframe, so that the differences are 0
template <class F> static void ForEachColumn(const ReplayKeyframe& previous, const ReplayKeyframe& keyframe, int options, F add) {
  using Csv = ReplayCsvExport;
  // Compares addresses, not contents: a later keyframe that merely equals its predecessor still
  // goes through the calculation.
  const bool isFirst = &keyframe == &previous;
  if (options & Csv::Timestamp) add("Timestamp", keyframe.Timestamp);
  if (options & Csv::Position) add("Position", keyframe.Position);
  if (options & Csv::Rotation) add("Rotation", engine::ToEuler(keyframe.Rotation));
  if (options & Csv::DeltaTime) add("DeltaTime", keyframe.Timestamp - previous.Timestamp);
  if (options & Csv::DeltaPosition) add("DeltaPosition", keyframe.Position - previous.Position);
  // Multiplying by the inverse gives the turn relative to the previous keyframe: from a heading of
  // 30 degrees to one of 40, it is a turn of 10.
  if (options & Csv::DeltaRotation)  // exactly 0 in the first row, where the calculation would leave a rounding error
    add("DeltaRotation", isFirst ? Vector3(0) : engine::ToEuler(glm::inverse(previous.Rotation) * keyframe.Rotation));
  if (options & Csv::Flags) {
    add("Crashed", (keyframe.Flags & ReplayKeyframe::Crashed) != 0);
    add("Boosting", (keyframe.Flags & ReplayKeyframe::Boosting) != 0);
    add("Grounded", (keyframe.Flags & ReplayKeyframe::Grounded) != 0);
  }
}

namespace {
class Line {
 public:
  explicit Line(const std::string& delimiter) : delimiter(delimiter) {}
  std::string Text() const { return text + "\n"; }

  // The vector only selects this overload. "Position" becomes Position.x, Position.y and
  // Position.z, the order in which AddValue writes the numbers.
  void AddTitle(const std::string& name, Vector3) {
    for (const char* axis : {".x", ".y", ".z"}) Add(name + axis);
  }
  void AddTitle(const std::string& name, auto) { Add(name); }

  void AddValue(bool flag) { Add(flag ? "TRUE" : "FALSE"); }
  void AddValue(float number) {
    char digits[32];
    // Keeps seven significant digits and changes to an exponent for large or tiny numbers: 1234.5
    // stays 1234.5, while 12345678 becomes 1.234568E+07. Negative zero compares equal to 0, so it
    // is replaced too.
    std::snprintf(digits, sizeof digits, "%.7G", number == 0 ? 0. : double(number));  // avoids -0
    Add(digits);
  }
  void AddValue(Vector3 vector) {
    AddValue(vector.x);
    AddValue(vector.y);
    AddValue(vector.z);
  }

 private:
  // The first field is recognised by the text still being empty, which works because no field is
  // itself empty.
  void Add(const std::string& field) { text += (text.empty() ? "" : delimiter) + field; }
  const std::string delimiter;
  std::string text;
};
}  // namespace

std::string ReplayCsvExport::KeyframesToCsv(const Replay& replay, int options, const std::string& delimiter) {
  std::string text;
  if (options & Headers) {
    Line titles(delimiter);
    const ReplayKeyframe empty;  // the titles depend only on the types of the values
    ForEachColumn(empty, empty, options, [&](const char* name, auto value) { titles.AddTitle(name, value); });
    text = titles.Text();
  }
  for (size_t i = 0; i < replay.Keyframes.size(); ++i) {
    const ReplayKeyframe& keyframe = replay.Keyframes[i];
    const ReplayKeyframe& previous = i == 0 ? keyframe : replay.Keyframes[i - 1];  // the first keyframe is compared with itself
    Line values(delimiter);
    ForEachColumn(previous, keyframe, options, [&](const char*, auto value) { values.AddValue(value); });
    text += values.Text();
  }
  return text;
}

// The number is put after the original stem each time, so numbers don't pile up: drive.csv,
// drive1.csv, drive2.csv.
static std::filesystem::path FindFreePath(const std::string& folder, const std::filesystem::path& name) {
  std::filesystem::path path = folder / name;
  for (int i = 1; std::filesystem::exists(path); ++i)
    path = folder / std::filesystem::path(name.stem().string() + std::to_string(i) + name.extension().string());
  return path;
}

// Writes the table into a file.
std::string ReplayCsvExport::KeyframesToCsv(
    const Replay& replay, int options, const std::string& folder, const std::string& filename, const std::string& delimiter) {
  try {
    const std::filesystem::path path = FindFreePath(folder, filename);
    // Binary mode keeps the line ends as a single \n on Windows too.
    std::ofstream file(path, std::ios::binary);
    file << KeyframesToCsv(replay, options, delimiter);
    // Closing flushes what is still buffered, so that a write that fails only now, as on a full
    // disk, is noticed by the check below. A file that couldn't be opened is caught there as well.
    file.close();
    if (!file) throw std::runtime_error("can't write " + path.string());
    return path.string();
  } catch (const std::exception& fault) {
    engine::LogError(std::string("The replay was not exported: ") + fault.what());
    return "";
  }
}

}  // namespace KovraEngine::Replays
