#pragma once

// Rendering switches: recorded, and nothing waits for any of them.
class Render {};
