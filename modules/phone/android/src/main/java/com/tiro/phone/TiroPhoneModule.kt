package com.tiro.phone

import android.app.Activity
import android.content.BroadcastReceiver
import android.content.ClipData
import android.content.Context
import android.content.Intent
import android.content.IntentFilter
import android.media.AudioManager
import android.net.Uri
import android.os.Bundle
import android.provider.MediaStore
import expo.modules.kotlin.Promise
import expo.modules.kotlin.exception.CodedException
import expo.modules.kotlin.exception.Exceptions
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

private const val VIDEO_REQUEST_CODE = 4711
private const val LOW_QUALITY = 0
private const val UNPLUGGED = "unplugged"

class FilmingException : CodedException("The camera is open already.")

/** Gives the app access to functions of Android that no package offers. */
class TiroPhoneModule : Module() {
  private var pendingVideo: Promise? = null
  private val context: Context
    get() = appContext.reactContext ?: throw Exceptions.ReactContextLost()
  private val unpluggedReceiver = object : BroadcastReceiver() {
    override fun onReceive(context: Context, intent: Intent) {
      sendEvent(UNPLUGGED, Bundle.EMPTY)
    }
  }

  override fun definition() = ModuleDefinition {
    Name("TiroPhone")

    // Sent when headphones are unplugged, before the sound comes out of the loudspeaker.
    Events(UNPLUGGED)

    OnStartObserving(UNPLUGGED) {
      context.registerReceiver(unpluggedReceiver, IntentFilter(AudioManager.ACTION_AUDIO_BECOMING_NOISY))
    }

    OnStopObserving(UNPLUGGED) {
      context.unregisterReceiver(unpluggedReceiver)
    }

    // Records a video into `output`, which must be a content URI of the app. Resolves to false if the user cancels.
    AsyncFunction("filmAsync") { output: Uri, promise: Promise ->
      if (pendingVideo != null) {
        throw FilmingException()
      }
      val intent = Intent(MediaStore.ACTION_VIDEO_CAPTURE)
        .putExtra(MediaStore.EXTRA_OUTPUT, output)
        .putExtra(MediaStore.EXTRA_VIDEO_QUALITY, LOW_QUALITY)
        .addFlags(Intent.FLAG_GRANT_READ_URI_PERMISSION or Intent.FLAG_GRANT_WRITE_URI_PERMISSION)
      intent.clipData = ClipData.newRawUri("", output)
      appContext.throwingActivity.startActivityForResult(intent, VIDEO_REQUEST_CODE)
      pendingVideo = promise
    }

    OnActivityResult { _, (requestCode, resultCode) ->
      if (requestCode == VIDEO_REQUEST_CODE) {
        pendingVideo?.resolve(resultCode == Activity.RESULT_OK)
        pendingVideo = null
      }
    }
  }
}
