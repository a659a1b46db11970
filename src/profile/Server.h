#pragma once

// Stands between a call and its transport.
class Server {};
