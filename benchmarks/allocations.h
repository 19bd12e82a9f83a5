#pragma once

long Allocations();  // with `new`, by this thread so far
