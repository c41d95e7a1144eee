// The sandbox's web server, by its short name.
#pragma once

#include "sandbox/http_server.h"

using sandbox::HttpServer;
