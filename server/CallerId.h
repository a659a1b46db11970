#pragma once
#include <httplib.h>
#include <string>

// Ids of callers, for limits: an IPv4 address, or the first 56 bits of an IPv6 address, which a household shares; "" for this
// machine, "?" if unknown.
namespace server {

std::string CallerOf(socket_t socket);
// Returns the client whose request a proxy on this machine forwards; "" without a proxy.
std::string CallerBehindProxy(const httplib::Request& request);

}  // namespace server
