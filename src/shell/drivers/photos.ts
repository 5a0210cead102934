import { computed, ref } from "vue";
import { phone } from "../../phone/phone.ts";
import { withNumber } from "../../ui/catalogue.ts";
import { useTask } from "../../ui/useTask.ts";
import { chooseImage } from "../kit/chooseImage.ts";
import { useMasked } from "../kit/masked.ts";
import { handleRequestResult } from "../kit/messages.ts";
import { tell } from "../kit/outcome.ts";
import { uploadDriverImage } from "../platform/services.ts";
import { t } from "../texts.ts";

/** The platform's services give up after this time, in ms. */
export const LONGEST_SENDING = 120_000;
/** An upload ends by itself, and on a weak line only after minutes. This is the longest time that a timer takes. */
const UNTIL_ITS_END = 2 ** 31 - 1;

interface Photo {
  /** Its temporary path on the phone. */
  photoUrl: string;
  /** What the platform answered to the upload. */
  fileData: { imageId: string | number };
}

/** The uploaded photos of a driver, of which one is the driver's picture. */
export function usePhotos() {
  const photoList = ref<Photo[]>([]);
  const selectedPhotoIndex = ref(-1);
  const urls = computed(() => photoList.value.map(({ photoUrl }) => photoUrl));
  const chosen = computed(() => photoList.value[selectedPhotoIndex.value]);
  const photoName = computed(() => (chosen.value ? withNumber(t("driver.lang1"), selectedPhotoIndex.value + 1) : ""));

  function selectPhoto(position: number) {
    selectedPhotoIndex.value = position;
  }

  const masked = useMasked();
  async function uploadFile(photoUrl: string) {
    if (!(await phone.pictures.canShow(photoUrl))) return () => tell(t("driver.lang14"));
    const request = uploadDriverImage({ tempFilePaths: [photoUrl] }).catch(() => null);
    const reply = await masked(request, { title: t("driver.lang4"), timeout: UNTIL_ITS_END });
    if (!reply) return () => tell(t("driver.lang14"));
    return () =>
      handleRequestResult(reply, (fileData) => selectPhoto(photoList.value.push({ photoUrl, fileData } as Photo) - 1));
  }

  const { run: choosePhoto } = useTask(async () => {
    const picked = await chooseImage({ sizeType: ["compressed"] }).catch(() => undefined);
    const path = picked?.tempFilePaths[0];
    return path ? uploadFile(path) : () => tell(t("driver.lang2"));
  });

  async function deletePhoto(position: number) {
    if (!(await phone.dialogs.modal({ title: t("driver.lang15"), content: t("driver.lang16") }))) return;
    photoList.value.splice(position, 1);
    if (position < selectedPhotoIndex.value) selectedPhotoIndex.value--;
    else if (!chosen.value) selectPhoto(photoList.value.length ? 0 : -1);
    tell(t("driver.lang17"), "success", 1000);
  }

  const previewPhoto = (current: number) => phone.pictures.preview({ urls: urls.value, current });

  return { urls, chosen, selectedPhotoIndex, photoName, choosePhoto, selectPhoto, previewPhoto, deletePhoto };
}
