#include "server/CallerId.h"
#include <arpa/inet.h>

namespace server {

// Returns "" for this machine, and "?" for an invalid address.
static std::string CallerId(const std::string& address) {
  in6_addr ip;
  const bool isIPv6 = ::inet_pton(AF_INET6, address.c_str(), &ip) == 1;
  // IPv6 writes IPv4 addresses with this prefix.
  const bool isIPv4 = !isIPv6 && ::inet_pton(AF_INET6, ("::ffff:" + address).c_str(), &ip) == 1;
  if (!isIPv6 && !isIPv4) return "?";
  if (IN6_IS_ADDR_LOOPBACK(&ip)) return "";

  char text[INET6_ADDRSTRLEN] = "";
  if (IN6_IS_ADDR_V4MAPPED(&ip)) {
    const uint8_t* const ipv4 = ip.s6_addr + 12;  // the last four bytes
    const bool isLoopback = ipv4[0] == 127;
    return isLoopback ? "" : ::inet_ntop(AF_INET, ipv4, text, sizeof text);
  }
  std::fill(ip.s6_addr + 7, ip.s6_addr + 16, uint8_t(0));  // keeps the first 56 bits
  return ::inet_ntop(AF_INET6, &ip, text, sizeof text);
}

std::string CallerOf(socket_t socket) {
  sockaddr_storage peer = {};
  socklen_t size = sizeof peer;
  if (::getpeername(socket, reinterpret_cast<sockaddr*>(&peer), &size)) return "?";
  const void* const ip = peer.ss_family == AF_INET6
      ? static_cast<const void*>(&reinterpret_cast<const sockaddr_in6&>(peer).sin6_addr)
      : &reinterpret_cast<const sockaddr_in&>(peer).sin_addr;
  char text[INET6_ADDRSTRLEN] = "";
  ::inet_ntop(peer.ss_family == AF_INET6 ? AF_INET6 : AF_INET, ip, text, sizeof text);
  return CallerId(text);
}

// A proxy appends its client's address to the header, so only the last address can be trusted. With several header lines, it isn't
// clear which one the proxy wrote.
std::string CallerBehindProxy(const httplib::Request& request) {
  constexpr const char* header = "X-Forwarded-For";
  if (request.get_header_value_count(header) > 1) return "?";
  const std::string addresses = request.get_header_value(header);
  return addresses.empty() ? "" : CallerId(addresses.substr(addresses.find_last_of(", ") + 1));
}

}  // namespace server
