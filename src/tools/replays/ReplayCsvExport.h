#pragma once
#include <string>

namespace KovraEngine::Replays {

class Replay;

// A recorded drive as a table, for a spreadsheet: a row for each keyframe.
struct ReplayCsvExport {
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
  static std::string KeyframesToCsv(const Replay& replay, int options, const std::string& delimiter);
  // Into a new file: drive.csv, drive1.csv and so on. Gives its path, "" when it can't be written; the log tells why.
  static std::string KeyframesToCsv(
      const Replay& replay, int options, const std::string& folder, const std::string& filename, const std::string& delimiter);
};

}  // namespace KovraEngine::Replays
