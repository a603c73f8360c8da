#pragma once
#include <span>

#include "net/Request.h"

std::span<const Request* const> allRequests();  // every line under requests/, for tests
