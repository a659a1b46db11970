#pragma once
#include <string>

namespace KovraEngine::Replays {

class Replay;

// Exports a recording as a table for spreadsheets, with a row for each keyframe.
struct ReplayCsvExport {
  // Other programs refer to these numbers, so they stay as they are.
  enum Options {
    None = 0,
    Headers = 1,
    Timestamp = 32,
    Position = 64,
    Rotation = 128,
    Flags = 256,
    DeltaTime = 32768,
    DeltaPosition = 65536,
    DeltaRotation = 131072,
    DefaultWithHeaders = Headers | Timestamp | Position | Rotation | Flags,
    DeltasWithheaders = Headers | DeltaTime | DeltaPosition | DeltaRotation,
    All = DefaultWithHeaders | DeltasWithheaders
  };
  // Returns the table as text. options: Options joined with |, such as Headers | Position
  static std::string KeyframesToCsv(const Replay& replay, int options, const std::string& delimiter);
  // Writes the table into a new file. filename: such as "drive.csv"; if it exists, "drive1.csv" and so on. Returns the file's path,
  // or "" after logging an error.
  static std::string KeyframesToCsv(
      const Replay& replay, int options, const std::string& folder, const std::string& filename, const std::string& delimiter);
};

}  // namespace KovraEngine::Replays
