/** The whole negotiation with a media server: the offer goes there as text, and `code` 0 brings the answer. */
export async function postOffer(peer: RTCPeerConnection, url: string): Promise<{ code?: unknown; sdp?: string }> {
  const offer = await peer.createOffer();
  await peer.setLocalDescription(offer);
  const headers = { "Content-Type": "text/plain;charset=utf-8" };
  const response = await fetch(url, { method: "POST", headers, body: offer.sdp });
  if (!response.ok) throw new Error(`The media server answered with status ${response.status}`);
  const reply = await response.json();
  if (reply.code === 0) await peer.setRemoteDescription({ type: "answer", sdp: reply.sdp });
  return reply;
}
