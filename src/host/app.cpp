#include "host/app.h"

#include <cstdio>

void App::Log(std::string_view line) {
  if (!m_Quiet) {
    std::fprintf(stderr, "%.*s\n", static_cast<int>(line.size()), line.data());
  }
  if (!hooks.Log || m_Logging) return;
  m_Logging = true;
  try {
    hooks.Log(line);
  } catch (const std::exception&) {
    // A log that fails must not stop what it tells of.
  }
  m_Logging = false;
}

void App::Count(std::string_view error) {
  ++m_Errors;
  if (hooks.Count) hooks.Count(error);
}

void App::Report(const std::exception& error) {
  Count(error.what());
  if (m_Reporting || !hooks.Error) {
    Log(std::string("error: ") + error.what());
    return;
  }
  m_Reporting = true;
  try {
    hooks.Error(error);
  } catch (const std::exception& second) {
    Log(std::string("error in the error handler: ") + second.what());
  }
  m_Reporting = false;
}

void App::LogError(std::string_view line) {
  Count(line);
  Log(line);
}

void App::CountFrame(std::int64_t nowMs) {
  ++m_Frames;
  if (nowMs - m_SecondBegan < 1000) return;
  m_Fps = m_Frames;
  m_Frames = 0;
  m_SecondBegan = nowMs;
}
