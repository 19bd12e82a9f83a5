/*
 * Turns the end of the opening video into an event on the desktop, where every callback counts,
 * and into a flag on phones, where only "stopped" and "completed" do.
 */
#include "base/extension/video.h"

#include "base/client.h"
#include "base/userHub.h"

clsVideoMgr& GetVideoMgr() { return Client::Current().Get<clsVideoMgr>(); }

clsVideoMgr::clsVideoMgr() {
  host().phone.On("NativeVideoCallback", [this](const Args& args) {
    if (host().app.GetPlatform() == Platform::Desktop) {
      UserHub().DispatchEvent("Event_WelcomVideoStop");
    } else if (args[0] == "stopped" || args[0] == "completed") {
      SetNeedResume(true);
    }
  });
}
