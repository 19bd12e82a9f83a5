#include "app/desktop/window.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "app/desktop/keyCodes.h"
#include "app/desktop/painter.h"
#include "app/desktop/sound.h"
#include "host/gui/label.h"
#include "host/host.h"

namespace desktop {

namespace {

// Opened before and closed after all that is made with it.
struct Video {
  Video() {
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // fingers come as fingers
    if (SDL_Init(SDL_INIT_VIDEO) != 0) Fail(std::string("no display: ") + SDL_GetError());
    if (SDL_GetCurrentVideoDriver() == std::string_view("offscreen")) {
      std::fputs("There is no display: the client runs unseen. See --help.\n", stderr);
    }
  }
  ~Video() { SDL_Quit(); }
};

// Whether the renderer that has just been made is an OpenGL without a graphics card.
bool IsOpenGlSlow() {
  constexpr unsigned kRendererName = 0x1F01;
  if (!SDL_GL_GetCurrentContext()) return false;
  const auto getString =
      reinterpret_cast<const char* (*)(unsigned)>(SDL_GL_GetProcAddress("glGetString"));
  const char* const found = getString ? getString(kRendererName) : nullptr;
  const std::string name = found ? found : "";
  return name.find("llvmpipe") != name.npos || name.find("softpipe") != name.npos;
}

Sdl<SDL_Renderer> CreateRenderer(SDL_Window* window) {
  auto renderer = Need(SDL_CreateRenderer(window, -1, 0), "renderer");
  if (!IsOpenGlSlow()) return renderer;
  renderer.reset();
  SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");  // no way round by OpenGL
  return Need(SDL_CreateRenderer(window, -1, SDL_RENDERER_SOFTWARE), "software renderer");
}

bool IsSoftware(SDL_Renderer* renderer) {
  SDL_RendererInfo info{};
  return SDL_GetRendererInfo(renderer, &info) == 0 && (info.flags & SDL_RENDERER_SOFTWARE) != 0;
}

}  // namespace

struct Window::Parts {
  Parts(const char* title, int w, int h)
      : window(Need(SDL_CreateWindow(title, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, w, h,
                                     SDL_WINDOW_RESIZABLE),
                    "window")),
        renderer(CreateRenderer(window.get())),
        width(w),
        height(h) {
    if (IsSoftware(renderer.get())) {
      painter.emplace(sheet.emplace(w, h));
    } else {
      painter.emplace(renderer.get());
    }
    SDL_RenderSetLogicalSize(renderer.get(), w, h);
    SDL_StopTextInput();
  }

  void Draw(Host& host);
  void MakePicture(SDL_TextureAccess access);
  void Pass(const SDL_Event& event, Host& host);
  void PassWindowEvent(Uint8 event, Host& host);
  void PassButton(const SDL_MouseButtonEvent& button, Host& host);
  void PassFinger(const SDL_TouchFingerEvent& finger, Host& host);
  void FollowEdit(Host& host);

  Video video;
  Sdl<SDL_Window> window;
  Sdl<SDL_Renderer> renderer;
  std::optional<Sheet> sheet;  // without a graphics card
  std::optional<Painter> painter;
  int width, height;
  Sdl<SDL_Texture> picture;  // of the sheet, or while the window has another size
  Sound sound;
  bool isMinimised = false;
  std::vector<SDL_FingerID> fingers;  // those down; the place is the touch's id
};

Window::Window(const char* title, Size device)
    : m_Parts(
          std::make_unique<Parts>(title, static_cast<int>(device.w), static_cast<int>(device.h))) {}
Window::~Window() = default;

void Window::Feed(Host& host) {
  SDL_Event event;
  while (SDL_PollEvent(&event)) m_Parts->Pass(event, host);
  m_Parts->FollowEdit(host);
}

void Window::Show(Host& host) {
  m_Parts->sound.Follow(host);
  if (m_Parts->isMinimised) return;
  m_Parts->Draw(host);
  if (std::exchange(host.dev.savesAtlas, false)) {
    m_Parts->painter->SaveAtlas(host.files.WritableDir() + "merge.png");
  }
  SDL_RenderPresent(m_Parts->renderer.get());
}

void Window::ReadAhead(Host& host, const Closure<bool()>& isOver) {
  m_Parts->painter->ReadAhead(host, isOver);
}

// The whole is stretched at once: between shapes that are stretched one by one, hairlines show.
void Window::Parts::Draw(Host& host) {
  int w = 0, h = 0;
  SDL_GetRendererOutputSize(renderer.get(), &w, &h);
  if (sheet) {
    painter->Draw(host);
    SDL_RenderFlush(sheet->renderer.get());
    MakePicture(SDL_TEXTUREACCESS_STREAMING);
    SDL_UpdateTexture(picture.get(), nullptr, sheet->pixels->pixels, sheet->pixels->pitch);
  } else if (w == width && h == height) {
    picture.reset();
    return painter->Draw(host);
  } else {
    MakePicture(SDL_TEXTUREACCESS_TARGET);
    SDL_SetRenderTarget(renderer.get(), picture.get());
    painter->Draw(host);
    SDL_SetRenderTarget(renderer.get(), nullptr);
  }
  SDL_SetRenderDrawColor(renderer.get(), 0, 0, 0, 255);  // of the bars beside it
  SDL_RenderClear(renderer.get());
  SDL_RenderCopy(renderer.get(), picture.get(), nullptr, nullptr);
}

void Window::Parts::MakePicture(SDL_TextureAccess access) {
  if (picture) return;
  picture = Need(SDL_CreateTexture(renderer.get(), SDL_PIXELFORMAT_ARGB8888, access, width, height),
                 "picture");
  SDL_SetTextureScaleMode(picture.get(), SDL_ScaleModeLinear);
  SDL_SetTextureBlendMode(picture.get(), SDL_BLENDMODE_NONE);
}

void Window::Parts::Pass(const SDL_Event& event, Host& host) {
  switch (event.type) {
    case SDL_QUIT: return host.Inject(input::CloseRequest{});
    case SDL_WINDOWEVENT: return PassWindowEvent(event.window.event, host);
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: return PassButton(event.button, host);
    case SDL_MOUSEMOTION: {
      const double x = event.motion.x, y = event.motion.y;
      if (event.motion.state & SDL_BUTTON_LMASK) host.Inject(input::TouchMove{0, x, y});
      if (event.motion.state & SDL_BUTTON_RMASK) {
        host.Inject(input::TouchMove{input::kRightButton, x, y});
      }
      return;
    }
    case SDL_MOUSEWHEEL: {
      int x = 0, y = 0;
      float pictureX = 0, pictureY = 0;
      SDL_GetMouseState(&x, &y);
      SDL_RenderWindowToLogical(renderer.get(), x, y, &pictureX, &pictureY);
      return host.Inject(input::Wheel{pictureX, pictureY, event.wheel.preciseY});
    }
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP: return PassFinger(event.tfinger, host);
    case SDL_KEYDOWN:
    case SDL_KEYUP:
      // Enter opens the chat and sends what is typed: once, however long it is held.
      if (event.key.repeat && event.key.keysym.sym == SDLK_RETURN) return;
      if (const int code = VirtualKey(event.key.keysym.sym)) {
        host.Inject(input::KeyInput{code, event.type == SDL_KEYDOWN});
      }
      return;
    case SDL_TEXTINPUT: return host.Inject(input::TextInput{event.text.text});
    default: return;
  }
}

void Window::Parts::PassWindowEvent(Uint8 event, Host& host) {
  if (event == SDL_WINDOWEVENT_FOCUS_LOST) host.Inject(input::FocusLost{});
  if (event == SDL_WINDOWEVENT_MINIMIZED && !isMinimised) {
    isMinimised = true;
    host.Inject(input::Background{});
  }
  if (event == SDL_WINDOWEVENT_RESTORED && isMinimised) {
    isMinimised = false;
    host.Inject(input::Foreground{});
  }
}

void Window::Parts::PassButton(const SDL_MouseButtonEvent& button, Host& host) {
  const double x = button.x, y = button.y;
  const bool isDown = button.type == SDL_MOUSEBUTTONDOWN;
  if (button.button == SDL_BUTTON_RIGHT) host.Inject(input::RightButton{isDown, x, y});
  if (button.button != SDL_BUTTON_LEFT) return;
  if (isDown) {
    host.Inject(input::TouchDown{0, x, y});
  } else {
    host.Inject(input::TouchUp{0, x, y});
  }
}

void Window::Parts::PassFinger(const SDL_TouchFingerEvent& finger, Host& host) {
  constexpr SDL_FingerID kNone = -1;
  const Size device = host.app.DeviceSize();
  const double x = finger.x * device.w, y = finger.y * device.h;
  const bool isDown = finger.type == SDL_FINGERDOWN;
  auto place = std::ranges::find(fingers, isDown ? kNone : finger.fingerId);
  if (isDown && place == fingers.end()) place = fingers.insert(place, kNone);
  if (place == fingers.end()) return;
  const int id = static_cast<int>(place - fingers.begin());
  if (isDown) {
    *place = finger.fingerId;
    host.Inject(input::TouchDown{id, x, y});
  } else if (finger.type == SDL_FINGERMOTION) {
    host.Inject(input::TouchMove{id, x, y});
  } else {
    *place = kNone;
    host.Inject(input::TouchUp{id, x, y});
  }
}

// Only an edit takes texts: elsewhere an input method would swallow the keys of the game.
void Window::Parts::FollowEdit(Host& host) {
  const Ref<Edit> edit = host.gui.GetKeyFocus();
  if (edit.Alive() == (SDL_IsTextInputActive() == SDL_TRUE)) return;
  if (!edit) return SDL_StopTextInput();
  const Vec2 corner = edit->ConvertToWorldSpace(0, 0);
  const Size size = edit->GetSize();
  const SDL_Rect place{static_cast<int>(corner.x), static_cast<int>(corner.y),
                       static_cast<int>(size.w), static_cast<int>(size.h)};
  SDL_SetTextInputRect(&place);
  SDL_StartTextInput();
}

}  // namespace desktop
