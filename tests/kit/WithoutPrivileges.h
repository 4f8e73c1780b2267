// While one lives, this thread and those that it starts may read and write only what their user may. Root could otherwise do all.
#pragma once

#include <array>
#include <linux/capability.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace test
{
    struct WithoutPrivileges
    {
        WithoutPrivileges()
        {
            syscall (SYS_capget, &header, before.data());
            auto fewer = before;
            fewer[0].effective &= ~(1u << CAP_DAC_OVERRIDE | 1u << CAP_DAC_READ_SEARCH);
            syscall (SYS_capset, &header, fewer.data());
        }

        ~WithoutPrivileges()    { syscall (SYS_capset, &header, before.data()); }

        __user_cap_header_struct header { _LINUX_CAPABILITY_VERSION_3, 0 };
        std::array<__user_cap_data_struct, 2> before {};
    };
}
