// The library has some 400 decoders, most of them for what games and phones of the nineties wrote. Hardly anybody looks after those, and a
// file of some kilobytes can make them take gigabytes and minutes. This is what cameras, editing programs and recorders write.
#pragma once

namespace media::ffmpeg
{
    inline constexpr auto readCodecs =
        // for editing
        "qtrle,prores,dnxhd,cfhd,png,mjpeg,mjpegb,jpeg2000,libopenjpeg,dvvideo,aic,pixlet,hap,huffyuv,ffvhuff,ffv1,utvideo,lagarith,magicyuv,"
        "rawvideo,v210,v308,v408,v410,r210,r10k,ayuv,yuv4,avui,avrp,avrn,tiff,targa,speedhq,hqx,hq_hqa,cllc,sheervideo,dxv,"
        // for watching
        "h264,hevc,libdav1d,libaom-av1,av1,vp8,vp9,libvpx,libvpx-vp9,vp3,theora,mpeg4,mpeg1video,mpeg2video,mpegvideo,h263,h263i,h263p,flv,"
        "msmpeg4v1,msmpeg4v2,msmpeg4,wmv1,wmv2,wmv3,vc1,"
        // of earlier days
        "rpza,smc,8bps,cinepak,svq1,svq3,indeo3,indeo4,indeo5,msrle,msvideo1,gif,qdraw,cljr,bmp,sgi,h261,"
        // sound
        "pcm_alaw,pcm_mulaw,pcm_s8,pcm_u8,pcm_s16be,pcm_s16le,pcm_u16be,pcm_u16le,pcm_s24be,pcm_s24le,pcm_u24be,pcm_u24le,pcm_s32be,pcm_s32le,"
        "pcm_u32be,pcm_u32le,pcm_s64be,pcm_s64le,pcm_f32be,pcm_f32le,pcm_f64be,pcm_f64le,"
        "aac,mp3,mp3float,mp2,mp2float,mp1,mp1float,vorbis,libvorbis,opus,libopus,flac,alac,ac3,eac3,dca,wmav1,wmav2,speex,libspeex,dvaudio,"
        "adpcm_ima_qt,adpcm_ima_wav,adpcm_ms,mace3,mace6,qdm2,qdmc,qcelp,amrnb,amrwb,gsm,gsm_ms,libgsm,libgsm_ms";
}
