#pragma once
#include <string>

// The version of this build.
struct Version {
  static constexpr const char* version = "1.8.01b2038";
  static constexpr const char* timeStamp = "6/09/2019 3:59 PM";
  // These three are only sent to the analytics services.
  static constexpr const char* branch = "Staging";
  static constexpr const char* versionLabel = "RC";  // release candidate
  static constexpr const char* server = "live";

  static int versionBuild(std::string text = version);           // the number after the "b": 2038; 0 if there is none
  static std::string versionPublic(std::string text = version);  // the first three numbers: "1.8.01"
};
